/** Days after today; "now" starts at once. */
export type DayPos = 'now' | number
export type Timing = 'now' | 'today' | 'week'

export const TIMING_OPTIONS: readonly Timing[] = ['now', 'today', 'week']
/** How long an activity lasts. */
export const IMMEDIATE_MINUTES = 30
export const SCHEDULED_MINUTES = 60
export const WEEK_DAY_OFFSETS = [1, 2, 3, 4, 5, 6, 7]
const LAST_DAY = 7
export const DEFAULT_WEEK_MINUTES = 10 * 60
export const SCHEDULE_STEP_MINUTES = 30
const DAY_MINUTES = 24 * 60

function slotsFrom(first: number): number[] {
  const count = Math.max(0, (DAY_MINUTES - first) / SCHEDULE_STEP_MINUTES)
  return Array.from({ length: count }, (_, index) => first + index * SCHEDULE_STEP_MINUTES)
}

/** Minutes of the day at which an activity can start. */
export const DAY_SLOTS = slotsFrom(0)

export function timingOf(pos: DayPos): Timing {
  if (pos === 'now') return 'now'
  return pos === 0 ? 'today' : 'week'
}

/** Those that are left today. */
export function todaySlots(now: Date): number[] {
  const minutes = now.getHours() * 60 + now.getMinutes()
  return slotsFrom((Math.floor(minutes / SCHEDULE_STEP_MINUTES) + 1) * SCHEDULE_STEP_MINUTES)
}

export function defaultMinutesFor(pos: number, now: Date): number | null {
  return pos === 0 ? (todaySlots(now)[0] ?? null) : DEFAULT_WEEK_MINUTES
}

/** A time that somebody has set before need not be a half hour. */
export function slotsWith(slots: readonly number[], minutes: number | null): readonly number[] {
  if (minutes === null || slots.includes(minutes)) return slots
  return [...slots, minutes].sort((a, b) => a - b)
}

/** Calendar days, not spans of 24 hours: a start keeps its time of day when the clocks change. */
export function dayAt(now: Date, days: number, minutes = 0): Date {
  return new Date(
    now.getFullYear(),
    now.getMonth(),
    now.getDate() + days,
    Math.floor(minutes / 60),
    minutes % 60,
  )
}

export interface ChosenStart {
  /** Null: no slot is left today. */
  todayMinutes: number | null
  dayOffset: number
  weekMinutes: number
}

/** Null: it starts now, or there is no such start. */
export function startForTiming(base: Date, timing: Timing, chosen: ChosenStart): Date | null {
  if (timing === 'week') return dayAt(base, chosen.dayOffset, chosen.weekMinutes)
  return timing === 'today' && chosen.todayMinutes !== null ? dayAt(base, 0, chosen.todayMinutes) : null
}

export function isValidStart(now: Date, start: Date): boolean {
  return start > now && start < dayAt(now, LAST_DAY + 1)
}

export function slotLabel(minutes: number): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`
}

export function nextDayPos(pos: DayPos, todayHasSlots = true): DayPos {
  if (pos === 'now') return todayHasSlots ? 0 : 1
  return Math.min(pos + 1, LAST_DAY)
}

export function prevDayPos(pos: DayPos, todayHasSlots = true): DayPos {
  if (pos === 'now' || pos === 0) return 'now'
  return pos === 1 && !todayHasSlots ? 'now' : pos - 1
}

export function dayArrows(pos: DayPos): { back: boolean; forward: boolean } {
  return { back: pos !== 'now', forward: pos === 'now' || pos < LAST_DAY }
}

export function stepSlot(slots: readonly number[], value: number | null, delta: number): number | null {
  const place = value === null ? -1 : slots.indexOf(value)
  if (place < 0) return slots[0] ?? null
  return slots[Math.min(Math.max(place + delta, 0), slots.length - 1)]!
}
