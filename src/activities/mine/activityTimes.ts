import { dateText, timeText } from '../../i18n/dates'
import type { Translate } from '../../i18n/i18n'
import { activityDayKey, dayKey } from '../../nearby/days/dayLimits'
import { dayAt } from '../../nearby/days/startTimes'
import type { Day, Iso } from '../../services/records/common'

interface Timed {
  /** Null: it has run since it was opened. */
  starts_at: Iso | null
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
