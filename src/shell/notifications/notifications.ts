import type { Href } from 'expo-router'
import type { Translate } from '../../i18n/i18n'
import { device } from '../../platform/device'
import { type Channel, loadNotifications, type Notifications, type Tap } from '../../platform/notifications'
import type { Stop } from '../../platform/once'
import { api, trackPermission } from '../../services/api'
import { buildSettings } from '../../services/buildSettings'
import { log } from '../../services/log'
import type { NotificationData } from '../../services/records/app'
import { bannerDedupe, chatBannerLog, isDedupeKind } from './banners'

/** As it comes from outside: any field may hold anything. */
type Untrusted = { [Field in keyof NotificationData | 'local']?: unknown }

const pushLog = log('push')
const isText = (value: unknown): value is string => typeof value === 'string'

// While the app is open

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

// The phone's address for pushes

const TOKEN_TIMEOUT_MS = 8000
const HEADS_UP: Pick<Channel, 'importance' | 'vibration' | 'lightColor'> = {
  importance: 'max',
  vibration: [0, 250, 250, 250],
  lightColor: '#FF2353',
}

export const ANDROID_CHANNELS = { moderation: 'moderation', social: 'social' } as const
const DEFAULT_CHANNEL = 'default'

type ChannelText = Pick<Channel, 'name' | 'description'>
export type ChannelTexts = Record<'moderation' | 'social' | 'default', ChannelText>

export type PushRegistration =
  | { token: string }
  | {
      token: null
      reason:
        | 'native_module_missing'
        | 'simulator'
        | 'permission_denied'
        | 'no_project_id'
        | 'android_push_unconfigured'
        | 'failed'
    }

/** The push service may never answer. */
async function requestToken(notifications: Notifications): Promise<string> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLong = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`timed out after ${TOKEN_TIMEOUT_MS}ms`)), TOKEN_TIMEOUT_MS)
  })
  try {
    return await Promise.race([notifications.pushToken(buildSettings.pushProjectId), tooLong])
  } finally {
    clearTimeout(timer)
  }
}

export async function registerForPushNotifications(texts: ChannelTexts): Promise<PushRegistration> {
  const notifications = loadNotifications()
  if (!notifications) return { token: null, reason: device.isReal ? 'native_module_missing' : 'simulator' }
  try {
    // Android asks for the permission only once there is a channel
    await notifications.setChannel({
      id: ANDROID_CHANNELS.moderation,
      importance: 'default',
      ...texts.moderation,
    })
    await notifications.setChannel({ id: ANDROID_CHANNELS.social, ...HEADS_UP, ...texts.social })
    await notifications.setChannel({ id: DEFAULT_CHANNEL, ...HEADS_UP, ...texts.default })

    let { granted } = await notifications.permission()
    if (!granted) {
      granted = (await notifications.requestPermission()).granted
      trackPermission('notifications', granted)
    }
    if (!granted) return { token: null, reason: 'permission_denied' }
    if (!buildSettings.pushProjectId) return { token: null, reason: 'no_project_id' }
    return { token: await requestToken(notifications) }
  } catch (error) {
    const { message } = error as Error
    if (/firebase|fcm|google-services/i.test(message)) {
      return { token: null, reason: 'android_push_unconfigured' }
    }
    pushLog.warn('token request failed', { message })
    return { token: null, reason: 'failed' }
  }
}

async function uploadToken(t: Translate, isCancelled: () => boolean): Promise<boolean> {
  const registration = await registerForPushNotifications({
    moderation: {
      name: t('notifications.channel.name'),
      description: t('notifications.channel.description'),
    },
    social: { name: t('notifications.social.name'), description: t('notifications.social.description') },
    default: { name: t('notifications.default.name'), description: t('notifications.default.description') },
  })
  if (registration.token === null) {
    const { reason } = registration
    const expected = reason === 'simulator' || reason === 'android_push_unconfigured'
    pushLog[expected ? 'info' : 'warn']('no push token', { reason })
    return false
  }
  if (isCancelled()) return false
  try {
    const { push_enabled } = await api.registerPushToken(registration.token)
    pushLog.info('push token registered', { push_enabled })
    return push_enabled
  } catch (error) {
    pushLog.warn('push token upload failed', { message: (error as Error).message })
    return false
  }
}

type Outcome = boolean | 'cancelled'
let syncing: Promise<Outcome> | null = null

async function sync(t: Translate, isCancelled: () => boolean): Promise<Outcome> {
  const enabled = await uploadToken(t, isCancelled)
  return isCancelled() ? 'cancelled' : enabled // what was uploaded may belong to the user who has left
}

/**
 * Tells the server where to send this phone's pushes; answers whether it sends any. One run at a time serves
 * everybody who asks meanwhile, unless the one who started it has left: then the next one starts anew.
 */
export async function syncPushToken(t: Translate, isCancelled = () => false): Promise<boolean> {
  while (syncing) {
    const outcome = await syncing
    if (outcome !== 'cancelled') return outcome
    if (isCancelled()) return false
  }
  syncing = sync(t, isCancelled).finally(() => {
    syncing = null
  })
  return (await syncing) === true
}

/** The first token only tells what the later ones are compared with. */
export function subscribeToTokenChanges(onChange: () => void): Stop {
  let last: string | null = null
  try {
    const stop = loadNotifications()?.onTokenChange(token => {
      const changed = last !== null && token !== last
      last = token
      if (changed) onChange()
    })
    return stop ?? (() => undefined)
  } catch {
    return () => undefined
  }
}

// Taps

const isId = (value: unknown): value is string => isText(value) && /^[0-9a-f-]{36}$/i.test(value)

/** Where a tap leads; null: the app just comes to the front. */
export function routeForNotification(notice: Untrusted | null | undefined): Href | null {
  const { type, room_id, intent_id, status } = notice ?? {}
  switch (type) {
    case 'chat:message':
    case 'join_request:accepted':
      return isId(room_id) ? { pathname: '/chat/[id]', params: { id: room_id } } : null
    case 'wish:matched':
    case 'intent:recommendation':
      return isId(intent_id) ? { pathname: '/activity/[id]', params: { id: intent_id } } : null
    case 'profile_moderated':
    case 'content_removed':
      return '/settings/about'
    case 'intent_moderated':
      return status === 'rejected' && isId(intent_id)
        ? { pathname: '/review-request/[id]', params: { id: intent_id } }
        : '/'
    case 'join_request:new':
    case 'intent:match':
      return '/'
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
