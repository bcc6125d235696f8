import type { Translate } from '../../i18n/i18n'
import { device } from '../../platform/device'
import { type Channel, loadNotifications, type Notifications } from '../../platform/notifications'
import type { Stop } from '../../platform/once'
import { api, trackPermission } from '../../services/api'
import { buildSettings } from '../../services/buildSettings'
import { log } from '../../services/log'
import { onSignOut } from '../../services/resets'

const pushLog = log('push')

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
/** The server has a token of this user's phone, and uses it. */
let registered = false
onSignOut(() => {
  registered = false
})

async function sync(t: Translate, isCancelled: () => boolean): Promise<Outcome> {
  const enabled = await uploadToken(t, isCancelled)
  if (isCancelled()) return 'cancelled' // what was uploaded may belong to the user who has left
  registered = enabled
  return enabled
}

/** Whether a push can reach the user. What it would tell has to be told otherwise, if not. */
export async function pushesArrive(): Promise<boolean> {
  if (!registered) return false
  const permission = await loadNotifications()
    ?.permission()
    .catch(() => null)
  return permission?.granted ?? false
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
