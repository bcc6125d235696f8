import { loadNotifications } from '../../platform/notifications'
import type { NotificationData } from '../../services/records/app'
import { bannerDedupe, chatBannerLog, isDedupeKind } from './banners'

/** As it comes from outside: any field may hold anything. */
export type Untrusted = { [Field in keyof NotificationData | 'local']?: unknown }

const isText = (value: unknown): value is string => typeof value === 'string'

const KEY_FIELDS = [
  'intent_id',
  'request_id',
  'room_id',
  'message_id',
  'suggestion_id',
  'nomination_id',
  'user_id',
  'id',
] as const

/** Tells news from news. */
export function noticeKey(data: Untrusted): string {
  const about = KEY_FIELDS.filter(field => isText(data[field]) || typeof data[field] === 'number')
  return [isText(data.type) ? data.type : 'notice', ...about.map(field => `${field}=${data[field]}`)].join(
    '|',
  )
}

function dedupeKey(data: Untrusted): string | null {
  const { type, intent_id } = data
  if (isDedupeKind(type)) {
    const byActivity = type === 'waitlist:seat_open' || type === 'wish:matched'
    return byActivity && isText(intent_id) ? `${type}:${intent_id}` : type
  }
  return isText(type) && type !== 'chat:message' ? noticeKey(data) : null
}

/** Whether the phone shows what arrives while the app is open, or the app's own banner has told it already. */
export function showsInForeground(notice: Untrusted | null): boolean {
  const data = notice ?? {}
  if (data.local === true) return true
  const { type, room_id, message_id } = data
  if (type === 'chat:message' && isText(room_id)) {
    return chatBannerLog.decide(room_id, isText(message_id) ? message_id : null, null) === 'show'
  }
  const key = dedupeKey(data)
  return key === null || bannerDedupe.shouldShow(key)
}

export function configureNotificationHandling(): void {
  try {
    loadNotifications()?.decideForeground(showsInForeground)
  } catch {} // the system then decides by itself
}
