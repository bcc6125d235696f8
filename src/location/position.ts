import { type Accuracy, currentFix, type Fix, lastKnownFix } from '../platform/location'
import { log } from '../services/log'
import type { Point } from '../services/records/common'
import { sanitizeText } from '../services/redact'
import { rememberDeviceFix, resolveFallback } from './fallback'
import { locationGranted } from './permission'

/** From the best to the last resort. */
export type LocationSource = 'device' | 'ip' | 'last_known' | 'last_area' | 'fallback'

export interface LocationResult {
  coords: Point
  source: LocationSource
  /** When the user was there, for a place that is remembered. */
  at?: number | null
  /** The city, for a place that the network gives. */
  label?: string | null
}

export interface LocationFix {
  coords: Point
  accuracyM: number | null
  timestamp: number
  mocked: boolean
}

/** As the server takes it. */
export interface PreciseFix extends Point {
  accuracy_m: number
}

export interface ReadPolicy {
  accuracy: 'balanced' | 'high'
  /** How old a fix may be that the phone still has. */
  maxAgeMs: number
}

const CACHED_FIX_MS = 60_000
const FRESH_FIX_MS = 4000
const PRECISE_FIX_MS = 15_000
const UNKNOWN_ACCURACY_M = 9999

const logger = log('location')

export const isRemembered = (source: LocationSource) => source === 'last_known' || source === 'last_area'

export function toLocationFix({ lat, lng, accuracy, timestamp, mocked }: Fix): LocationFix {
  return { coords: { lat, lng }, accuracyM: accuracy, timestamp: timestamp ?? Date.now(), mocked }
}

/** Null when it fails or takes longer; what comes after all goes to `late`. */
export function withinTime<T>(pending: Promise<T>, ms: number, late?: (value: T) => void): Promise<T | null> {
  return new Promise(resolve => {
    let isLate = false
    const timer = setTimeout(() => {
      isLate = true
      resolve(null)
    }, ms)
    pending.then(
      value => {
        if (isLate) late?.(value)
        clearTimeout(timer)
        resolve(value)
      },
      () => {
        clearTimeout(timer)
        resolve(null)
      },
    )
  })
}

function keepLateFix({ lat, lng, timestamp }: Fix): void {
  rememberDeviceFix({ lat, lng }, timestamp ?? Date.now())
  logger.info('late location fix kept for the next search')
}

async function findFix(accuracy: Accuracy, maxAgeMs: number): Promise<LocationFix | null> {
  const fix =
    (await lastKnownFix(maxAgeMs)) ?? (await withinTime(currentFix(accuracy), FRESH_FIX_MS, keepLateFix))
  return fix && toLocationFix(fix)
}

const reasonOf = (error: unknown) => ({ message: sanitizeText(String(error)) })

/** Where the user is, however roughly. Never fails; `source` says how much it is worth. */
export async function getCurrentCoords(): Promise<LocationResult> {
  try {
    if (!(await locationGranted('once'))) return resolveFallback('permission')
    const fix = await findFix('balanced', CACHED_FIX_MS)
    if (!fix) return resolveFallback('fix_timeout')
    rememberDeviceFix(fix.coords, fix.timestamp)
    return { coords: fix.coords, source: 'device' }
  } catch (error) {
    logger.warn('location fix failed', reasonOf(error))
    return resolveFallback('fix_failed')
  }
}

/** The phone's own position or nothing. May ask for the permission, once until the app starts anew. */
export async function readFix({ accuracy, maxAgeMs }: ReadPolicy): Promise<LocationFix | null> {
  try {
    if (!(await locationGranted('once'))) return null
    const fix = await findFix(accuracy, maxAgeMs)
    if (!fix) logger.info('fallback location', { reason: 'fix_timeout', waited_ms: FRESH_FIX_MS })
    return fix
  } catch (error) {
    logger.warn('fallback location', { reason: 'fix_failed', ...reasonOf(error) })
    return null
  }
}

/** The phone's own position now, as exactly as it can; null without one. Asks for the permission each time. */
export async function getPreciseFix(): Promise<PreciseFix | null> {
  try {
    if (!(await locationGranted('always'))) return null
    const fix = await withinTime(currentFix('highest'), PRECISE_FIX_MS) // indoors it may never come
    return fix && { lat: fix.lat, lng: fix.lng, accuracy_m: fix.accuracy ?? UNKNOWN_ACCURACY_M }
  } catch {
    return null
  }
}
