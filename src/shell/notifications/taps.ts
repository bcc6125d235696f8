import type { Href } from 'expo-router'
import { loadNotifications, type Tap } from '../../platform/notifications'
import type { Stop } from '../../platform/once'
import type { Untrusted } from './notifications'

const isId = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f-]{36}$/i.test(value)

/** Where a tap leads; null: the app just comes to the front. */
export function routeForNotification(notice: Untrusted | null | undefined): Href | null {
  const { type, room_id, intent_id, status } = notice ?? {}
  switch (type) {
    case 'chat:message':
    case 'join_request:accepted':
      return isId(room_id) ? { pathname: '/chat/[id]', params: { id: room_id } } : null
    case 'wish:matched':
    case 'intent:recommendation':
    case 'waitlist:seat_open':
      return isId(intent_id) ? { pathname: '/activity/[id]', params: { id: intent_id } } : null
    case 'profile_moderated':
    case 'content_removed':
      return '/settings/about'
    case 'intent_moderated':
      return status === 'rejected' && isId(intent_id)
        ? { pathname: '/review-request/[id]', params: { id: intent_id } }
        : '/'
    case 'intent:match':
      return '/'
    case 'join_request:new':
    case 'intent:host_offer':
    case 'intent:updated':
    case 'intent:reschedule_request':
    case 'intent:suggestion':
    case 'intent:suggestion_updated':
    case 'intent:host_changed':
    case 'nomination:request':
    case 'nomination:invite':
    case 'nomination:accepted':
    case 'meetup:arrived':
    case 'intent:reminder':
    case 'intent:leave_now':
      return '/activities'
    case 'policy:warning':
      return '/legal/terms'
    case 'security:new_sign_in':
    case 'security:session_alert':
      return '/settings/sessions'
    case 'friend:request':
    case 'friend:accepted':
    case 'friend:suggestions':
      return '/friends'
    default:
      return null
  }
}

/** Each tap once, the one that started the app included. */
export function subscribeToNotificationTaps(onRoute: (route: Href) => void): Stop {
  const notifications = loadNotifications()
  if (!notifications) return () => undefined
  const handled = new Set<string>()
  let here = true

  const handle = ({ id, data }: Tap) => {
    // the system keeps the last tap, and would hand it to whoever signs in next
    notifications.clearLaunchTap().catch(() => undefined)
    if (handled.has(id)) return
    handled.add(id)
    const route = routeForNotification(data)
    if (route) onRoute(route)
  }

  let stop: Stop = () => undefined
  try {
    stop = notifications.onTap(handle)
  } catch {}
  notifications.launchTap().then(
    tap => {
      if (tap && here) handle(tap)
    },
    () => undefined,
  )
  return () => {
    here = false
    stop()
  }
}
