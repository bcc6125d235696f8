import { dateText } from '../../i18n/dates'
import type { Translate } from '../../i18n/i18n'
import { onNewDay } from '../../i18n/today'
import type { ChatRow } from '../session/rows'

/** A row of the list: a message, and whether its day begins with it. */
export interface ListItem {
  row: ChatRow
  startsDay: boolean
}

let days = new WeakMap<ChatRow, string>()
onNewDay(() => {
  days = new WeakMap() // in another time zone they are other days
})

/** Asked again for every row whenever one is added. */
function dayOf(row: ChatRow): string {
  const day = days.get(row) ?? new Date(row.created_at).toDateString()
  days.set(row, day)
  return day
}

/** Rows that say the same as before stay the same, so that the list leaves them alone. */
export function withDays(rows: readonly ChatRow[], previous: readonly ListItem[]): ListItem[] {
  const known = new Map(previous.map(item => [item.row, item]))
  return rows.map((row, index) => {
    const before = rows[index - 1]
    const startsDay = !before || dayOf(before) !== dayOf(row)
    const item = known.get(row)
    return item?.startsDay === startsDay ? item : { row, startsDay }
  })
}

export function dayLabel(t: Translate, at: string, now: number): string {
  const date = new Date(at)
  const today = new Date(now)
  const yesterday = new Date(now)
  yesterday.setDate(today.getDate() - 1)
  if (date.toDateString() === today.toDateString()) return t('chat.dayToday')
  if (date.toDateString() === yesterday.toDateString()) return t('chat.dayYesterday')
  return dateText(date, {
    weekday: 'short',
    day: 'numeric',
    month: 'numeric',
    ...(date.getFullYear() !== today.getFullYear() && { year: 'numeric' }),
  })
}
