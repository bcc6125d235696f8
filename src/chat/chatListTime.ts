import { clockText, dateText, daysBetween } from '../i18n/dates'
import type { Iso } from '../services/records/common'

/** Today the time, in the days before the weekday, else the date. */
export function chatListTime(created_at: Iso | undefined, now: Date): string {
  const at = new Date(created_at ?? Number.NaN)
  if (Number.isNaN(at.getTime())) return ''
  const daysAgo = daysBetween(at, now)
  if (daysAgo === 0) return clockText(at)
  if (daysAgo > 0 && daysAgo < 7) return dateText(at, { weekday: 'short' })
  return dateText(at, { day: 'numeric', month: 'numeric' })
}
