import { api } from '../services/api'
import { isWithin } from '../services/isWithin'
import { log } from '../services/log'
import type { Point } from '../services/records/common'
import { onSignOut } from '../services/resets'
import { sessionGuard } from '../services/sessionGuard'
import { onComeback } from '../ui/comeback'
import type { LocationResult } from './position'

/** Where a search begins when nobody knows anything. */
export const DEFAULT_LOCATION: Point = { lat: 32.0013703, lng: 34.7327201 }
const LAST_FIX_MAX_MS = 30 * 60_000
const NETWORK_MS = 10 * 60_000
const AREA_MS = 60_000

interface Known {
  coords: Point
  at: number | null
}

/** What was asked and when; a failure is kept too, so that it is not asked for with every search. */
interface Asked<T> {
  at: number
  answer: T | null
}

let lastFix: { coords: Point; at: number } | null = null
let network: Asked<{ coords: Point; city: string | null }> | null = null
let area: Asked<Known> | null = null

onSignOut(() => {
  area = null // where this user was; the rest is the phone's
})
onComeback(() => {
  if (!network?.answer) network = null // there may have been no connection then
  if (!area?.answer) area = null
})

export function rememberDeviceFix(coords: Point, at: number): void {
  lastFix = { coords, at }
}

/** The time of a fix is the satellites', which may be a little ahead of the phone's. */
export const isRecent = (at: number, ms: number, now: number) => Math.abs(now - at) <= ms

async function askNetwork(now: number) {
  const answer = await api.ipLocation().then(
    ({ lat, lng, city = null }) => ({ coords: { lat, lng }, city }),
    () => null,
  )
  network = { at: now, answer }
  return answer
}

async function askArea(now: number): Promise<Known | null> {
  const isMine = sessionGuard()
  const answer = await api.lastArea().then(
    ({ lat, lng, at = '' }) => ({ coords: { lat, lng }, at: Date.parse(at) || null }),
    () => null,
  )
  if (!isMine()) return null
  area = { at: now, answer }
  return answer
}

export function chooseFallback(known: {
  now: number
  network: { coords: Point; city: string | null } | null
  lastFix: { coords: Point; at: number } | null
  area: Known | null
}): LocationResult {
  const { now, network, lastFix, area } = known
  if (network) return { source: 'ip', coords: network.coords, at: null, label: network.city }
  if (lastFix && isRecent(lastFix.at, LAST_FIX_MAX_MS, now)) {
    return { source: 'last_known', ...lastFix, label: null }
  }
  if (area) return { source: 'last_area', ...area, label: null }
  return { source: 'fallback', coords: DEFAULT_LOCATION }
}

/** Where the user may be when the phone doesn't say. Never fails. */
export async function resolveFallback(reason: string): Promise<LocationResult> {
  const now = Date.now()
  const place = network && isWithin(NETWORK_MS, network.at, now) ? network.answer : await askNetwork(now)
  const remembered = () => (area && isWithin(AREA_MS, area.at, now) ? area.answer : askArea(now))
  const found = chooseFallback({ now, network: place, lastFix, area: place ? null : await remembered() })
  log('location').info('fallback location', { reason, used: found.source })
  return found
}
