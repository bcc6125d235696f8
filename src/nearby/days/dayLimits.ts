import type { ActivityLimits } from '../../services/records/activities'
import type { Day, Iso } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

export const MAX_PER_DAY = 5

/** How many activities the user has on each day, as the server last told. Its refusal has the last word. */
const limits = createStore<Partial<ActivityLimits> | null>(null)
onSignOut(limits.reset, 'activityLimits')

export const getActivityLimits = limits.get
export const useActivityLimits = limits.use
export const resetActivityLimits = limits.reset

export function setActivityLimits({ per_day, max_per_day }: ActivityLimits): void {
  limits.set({ per_day, max_per_day })
}

/** The local calendar day. */
export function dayKey(at: Date | number): Day {
  const date = new Date(at)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** An activity without a start, or with one that can't be read, counts for the day of `fallbackMs`. */
export function activityDayKey({ starts_at }: { starts_at?: Iso | null }, fallbackMs: number): Day {
  return dayKey(Date.parse(starts_at ?? '') || fallbackMs)
}

function isFull(limits: Partial<ActivityLimits> | null, day: Day): boolean {
  const count = limits?.per_day?.[day] ?? 0
  return count >= (limits?.max_per_day ?? MAX_PER_DAY)
}

export function joinGate(
  limits: Partial<ActivityLimits> | null,
  request: JoinRequest['status'] | undefined,
  day: Day,
): 'show' | 'limit_reached' {
  if (request === 'pending' || request === 'accepted') return 'show' // who waits or is in is never locked out
  return isFull(limits, day) ? 'limit_reached' : 'show'
}

export function createGate(limits: Partial<ActivityLimits> | null, day: Day): 'ok' | 'limit_reached' {
  return isFull(limits, day) ? 'limit_reached' : 'ok'
}
