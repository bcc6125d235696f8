import { dateText, daysBetween, timeText } from '../i18n/dates'
import { t } from '../i18n/i18n'
import type { Friend } from '../services/records/friends'
import type { Presence } from '../services/records/socket'

export function applyPresence(friends: readonly Friend[], presence: Presence): readonly Friend[] {
  const { user_id, online, last_seen_at } = presence
  if (!friends.some(({ id }) => id === user_id)) return friends
  return friends.map(friend =>
    friend.id === user_id
      ? { ...friend, online, last_seen_at: last_seen_at ?? friend.last_seen_at ?? null }
      : friend,
  )
}

const MINUTE_MS = 60_000

/** Null: nothing is known, or the friend doesn't tell. */
export function lastSeenText(
  { online, last_seen_at }: Pick<Friend, 'online' | 'last_seen_at'>,
  now: number,
): string | null {
  if (online) return t('friendsList.onlineNow')
  const seen = new Date(last_seen_at ?? Number.NaN)
  const minutes = Math.floor(Math.max(0, now - seen.getTime()) / MINUTE_MS)
  if (Number.isNaN(minutes)) return null
  if (minutes < 1) return t('friendsList.seenJustNow')
  if (minutes < 60) return t('friendsList.seenMinutes', { count: minutes })

  const days = daysBetween(seen, now)
  const time = timeText(seen)
  if (days <= 0) return t('friendsList.seenToday', { time })
  if (days === 1) return t('friendsList.seenYesterday', { time })
  if (days < 7) return t('friendsList.seenWeekday', { day: dateText(seen, { weekday: 'long' }), time })
  const twoDigits = (value: number) => String(value % 100).padStart(2, '0')
  const date = [seen.getDate(), seen.getMonth() + 1, seen.getFullYear()].map(twoDigits).join('.')
  return t('friendsList.seenDate', { date })
}
