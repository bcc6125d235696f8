import { openUrl } from '../../platform/links'
import { storage } from '../../platform/storage'
import { buildSettings } from '../../services/buildSettings'
import type { Point, TravelMode } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { DEFAULT_TRAVEL_MODE } from './travelModes'

export type NavApp = 'waze' | 'google'

const NOTICE_KEY = 'mevra.navigationNoticeSeen'

const GOOGLE_MODES: Record<TravelMode, { letter: string; word: string }> = {
  driving: { letter: 'd', word: 'driving' },
  walking: { letter: 'w', word: 'walking' },
  cycling: { letter: 'b', word: 'bicycling' },
}

/** 0, 0 lies in the sea and stands for a place that was never set. */
export function isValidNavTarget(value: unknown): value is Point {
  const { lat, lng } = Object(value)
  const isWithin = (degrees: unknown, most: number) =>
    typeof degrees === 'number' && Number.isFinite(degrees) && Math.abs(degrees) <= most
  return isWithin(lat, 90) && isWithin(lng, 180) && !(lat === 0 && lng === 0)
}

/** In plain digits: some apps can't read 1e-7. */
export function formatCoords({ lat, lng }: Point): string {
  const text = (degrees: number) =>
    degrees
      .toFixed(6)
      .replace(/\.?0+$/, '')
      .replace(/^-0$/, '0')
  return `${text(lat)},${text(lng)}`
}

export function webNavigationUrl(app: NavApp, target: Point, mode = DEFAULT_TRAVEL_MODE): string {
  const to = encodeURIComponent(formatCoords(target))
  return app === 'waze'
    ? `${buildSettings.wazeUrl}/ul?ll=${to}&navigate=yes`
    : `${buildSettings.googleMapsUrl}/maps/dir/?api=1&destination=${to}&travelmode=${GOOGLE_MODES[mode].word}`
}

/** The app itself, then its page for phones without it. */
export function navigationUrls(app: NavApp, target: Point, mode = DEFAULT_TRAVEL_MODE): string[] {
  if (!isValidNavTarget(target)) throw new Error('invalid navigation target')
  const to = formatCoords(target)
  const own =
    app === 'waze'
      ? `waze://?ll=${to}&navigate=yes`
      : `google.navigation:q=${to}&mode=${GOOGLE_MODES[mode].letter}`
  return [own, webNavigationUrl(app, target, mode)]
}

/** False when nothing opens. */
export async function openNavigation(app: NavApp, target: Point, mode?: TravelMode): Promise<boolean> {
  for (const url of navigationUrls(app, target, mode)) {
    const opened = await openUrl(url).then(
      () => true,
      () => false,
    )
    if (opened) return true
  }
  return false
}

let noticeSeen: boolean | null = null
onSignOut(() => {
  noticeSeen = null
})

export async function navigationNoticeSeen(): Promise<boolean> {
  noticeSeen ??= (await storage.get(NOTICE_KEY).catch(() => null)) === '1'
  return noticeSeen
}

export async function markNavigationNoticeSeen(): Promise<void> {
  noticeSeen = true
  await storage.set(NOTICE_KEY, '1').catch(() => undefined) // it still holds for this run
}
