import type { BleSighting } from '../../services/records/friends'

/** Another phone of this app, heard once. */
export interface BleReading {
  token: string
  rssi: number | null
  at: number
}

/** "MEVR": tells our service ids from those of headphones and watches. */
const UUID_PREFIX = '4d455652'
export const TOKEN_BYTES = 12
const OUR_UUID = new RegExp(`^${UUID_PREFIX}[0-9a-f]{${2 * TOKEN_BYTES}}$`)

const MOST_SIGHTINGS = 50
/** Phones disagree a little about the time of a reading. */
const AHEAD_MS = 1000

export interface SightingLimits {
  /** In dBm. */
  weakest: number
  maxAgeMs: number
}
/** Phones that touch. */
export const BUMP: SightingLimits = { weakest: -65, maxAgeMs: 3000 }
/** People who stand together. */
export const MEET: SightingLimits = { weakest: -80, maxAgeMs: 10_000 }

export function makeToken(bytes: Uint8Array): string {
  return Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
}

export function tokenToServiceUuid(token: string): string {
  return (UUID_PREFIX + token).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}

/** Null: not one of ours. */
export function serviceUuidToToken(uuid: string): string | null {
  const digits = uuid.toLowerCase().replaceAll('-', '')
  return OUR_UUID.test(digits) ? digits.slice(UUID_PREFIX.length) : null
}

/** Phones report 127, and other numbers that can't be, for a signal that they could not measure. */
const isSignal = (rssi: number | null): rssi is number =>
  Number.isInteger(rssi) && rssi! >= -127 && rssi! <= 20

/** Who is near: each phone once, with its strongest signal, the strongest first. */
export function sightings(
  readings: readonly BleReading[],
  ownToken: string,
  now: number,
  { weakest, maxAgeMs }: SightingLimits,
): BleSighting[] {
  const strongest = new Map<string, number>()
  for (const { token, rssi, at } of readings) {
    const ageMs = now - at
    if (token === ownToken || ageMs > maxAgeMs || ageMs < -AHEAD_MS) continue
    if (!isSignal(rssi) || rssi < weakest) continue
    if (rssi > (strongest.get(token) ?? Number.NEGATIVE_INFINITY)) strongest.set(token, rssi)
  }
  return [...strongest]
    .map(([token, rssi]) => ({ token, rssi }))
    .sort((a, b) => b.rssi - a.rssi)
    .slice(0, MOST_SIGHTINGS)
}
