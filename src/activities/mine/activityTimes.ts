import { dateText, timeText } from '../../i18n/dates'
import type { Translate } from '../../i18n/i18n'
import { activityDayKey, dayKey } from '../../nearby/days/dayLimits'
import { dayAt } from '../../nearby/days/startTimes'
import { LONGEST_TIMER_MS } from '../../services/longestTimer'
import type { Day, Iso } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'

interface Timed {
  /** Absent: it has run since it was opened. */
  starts_at?: Iso | null
  expires_at: Iso
}

export const SHORT_DATE = { weekday: 'short', day: 'numeric', month: 'numeric' } as const

export function isActiveNow({ starts_at, expires_at }: Timed, at: number): boolean {
  return (!starts_at || Date.parse(starts_at) <= at) && Date.parse(expires_at) > at
}

/** What happens at that time, and the others. */
export function splitActive<Item extends Timed>(
  items: readonly Item[],
  at: number,
): { now: Item[]; rest: Item[] } {
  const now = items.filter(item => isActiveNow(item, at))
  return { now, rest: items.filter(item => !now.includes(item)) }
}

/** When the next one begins or ends; null: none does any more. */
export function nextBoundary(items: readonly Timed[], at: number): number | null {
  const times = items.flatMap(({ starts_at, expires_at }) => [starts_at, expires_at])
  const ahead = times.map(time => Date.parse(time ?? '')).filter(time => time > at)
  return ahead.length > 0 ? Math.min(...ahead) : null
}

/** The server needs a moment to begin or end an activity. */
const SLACK_MS = 1000
const SOONEST_MS = 3000
const LATEST_MS = 60_000

/**
 * How long until the server has something else to say of them than it did at the time `at`. What should have begun or
 * ended by then and hasn't is asked for again soon: the phone's clock may be ahead.
 */
export function nextNewsIn(activities: readonly MyActivity[], at: number, now: number): number | null {
  const waits = activities.flatMap(({ starts_at, expires_at, live, participants, status }) => {
    const isOver = Date.parse(expires_at) <= at
    const begins = !live && participants.length > 0 && status !== 'pending_review'
    const overdueMs = at - Date.parse((isOver ? expires_at : begins && starts_at) || '')
    return overdueMs >= 0 ? [Math.min(Math.max(overdueMs / 2, SOONEST_MS), LATEST_MS)] : []
  })
  const next = nextBoundary(activities, at)
  if (next !== null) waits.push(Math.min(next - now + SLACK_MS, LONGEST_TIMER_MS))
  return waits.length > 0 ? Math.min(...waits) : null
}

/** The days in order, each with its items in order. What has no start counts for the time `at`. */
export function groupByDay<Item extends Timed>(
  items: readonly Item[],
  at: number,
): { day: Day; items: Item[] }[] {
  const startOf = ({ starts_at }: Item) => Date.parse(starts_at ?? '') || at
  const days = new Map<Day, Item[]>()
  for (const item of [...items].sort((a, b) => startOf(a) - startOf(b))) {
    const day = activityDayKey(item, at)
    days.set(day, [...(days.get(day) ?? []), item])
  }
  return [...days].map(([day, items]) => ({ day, items }))
}

export function relativeDay(day: Day, at: number): 'today' | 'tomorrow' | null {
  if (day === dayKey(at)) return 'today'
  return day === dayKey(dayAt(new Date(at), 1)) ? 'tomorrow' : null
}

/** Today 18:00 · until 19:00. */
export function whenText(t: Translate, { starts_at, expires_at }: Timed, at: number): string {
  const start = starts_at ? Date.parse(starts_at) : at
  const end = timeText(expires_at)
  return [startText(t, start, at), end && t('activitiesTab.untilTime', { time: end })]
    .filter(Boolean)
    .join(' · ')
}

function startText(t: Translate, start: number, at: number): string {
  if (Number.isNaN(start)) return ''
  if (start <= at) return t('activitiesTab.now')
  const near = relativeDay(dayKey(start), at)
  const day = near ? t(`activitiesTab.${near}`) : dateText(start, SHORT_DATE)
  return t('activitiesTab.startsAt', { day, time: timeText(start) })
}
