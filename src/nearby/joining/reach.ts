import type { Translate } from '../../i18n/i18n'
import type { Iso, TravelMode } from '../../services/records/common'

const ROAD_FACTOR = 1.3
const CITY_KMH = 30
const ROAD_KMH = 70
/** As the crow flies: farther away, the way leads over country roads. */
const CITY_RANGE_M = 10_000
const BUFFER_MIN = 5
const WALK_KMH = 4.5
const WALK_BUFFER_MIN = 2
const BIKE_KMH = 15
const BIKE_BUFFER_MIN = 3
const LATE_GRACE_MIN = 10
const MINUTE_MS = 60_000

interface Timed {
  starts_at?: Iso | null
  created_at?: Iso
}

export interface TravelReach {
  ok: boolean
  /** Absent: the distance is not known. */
  etaMin?: number
  arrival?: number
  deadline?: number
}

/** What the way is likely to take, parking and a red light or two included. */
export function travelMinutes(distanceM: number, mode: TravelMode = 'driving'): number {
  const roadKm = (Math.max(0, distanceM) * ROAD_FACTOR) / 1000
  const minutes = (kmh: number, buffer: number) => Math.ceil((roadKm / kmh) * 60 + buffer)
  if (mode === 'walking') return minutes(WALK_KMH, WALK_BUFFER_MIN)
  if (mode === 'cycling') return minutes(BIKE_KMH, BIKE_BUFFER_MIN)
  return minutes(distanceM <= CITY_RANGE_M ? CITY_KMH : ROAD_KMH, BUFFER_MIN)
}

/** Until when somebody may still turn up. Without a time that can be read, it starts now. */
export function arrivalDeadline({ starts_at, created_at }: Timed, now: number): number {
  const start = Date.parse(starts_at || created_at || '')
  return (Number.isFinite(start) ? start : now) + LATE_GRACE_MIN * MINUTE_MS
}

export function joinWindowOpen(activity: Timed, now: number): boolean {
  return arrivalDeadline(activity, now) > now
}

export function reachability(
  distanceM: number | null | undefined,
  activity: Timed,
  now: number,
  mode: TravelMode = 'driving',
): TravelReach {
  if (typeof distanceM !== 'number' || !Number.isFinite(distanceM)) return { ok: true }
  const etaMin = travelMinutes(distanceM, mode)
  const arrival = now + etaMin * MINUTE_MS
  const deadline = arrivalDeadline(activity, now)
  return arrival <= deadline ? { ok: true, etaMin } : { ok: false, etaMin, arrival, deadline }
}

export function etaText(t: Translate, minutes: number): string {
  const m = Math.max(1, Math.round(minutes))
  return m < 60 ? t('travel.minutes', { m }) : t('travel.hoursMinutes', { h: Math.floor(m / 60), m: m % 60 })
}
