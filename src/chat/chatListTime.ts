import { dateText, timeText } from '../i18n/dates'
import type { Iso } from '../services/records/common'

const DAY_MS = 86_400_000

function midnight(at: Date): number {
  return new Date(at.getFullYear(), at.getMonth(), at.getDate()).getTime()
}

/** Today the time, in the days before the weekday, else the date. */
export function chatListTime(created_at: Iso | undefined, now: Date): string {
  const at = new Date(created_at ?? Number.NaN)
  if (Number.isNaN(at.getTime())) return ''
  const daysAgo = Math.round((midnight(now) - midnight(at)) / DAY_MS) // a day may have 23 or 25 hours
  if (daysAgo === 0) return timeText(at)
  if (daysAgo > 0 && daysAgo < 7) return dateText(at, { weekday: 'short' })
  return dateText(at, { day: 'numeric', month: 'numeric' })
}
