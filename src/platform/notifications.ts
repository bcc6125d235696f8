import type { Notification, NotificationResponse } from 'expo-notifications'
import { hasNative } from './native'
import { once, type Permission, type Stop } from './once'
import { askInTurn } from './question'
import { hearTap, takeKeptTap } from './tapBeforeRestart'

export type NoticeData = Record<string, unknown>

/** Sound, vibration and importance hold from its creation on and are then the user's to change. */
export interface Channel {
  id: string
  name: string
  description: string
  importance: 'default' | 'max'
  /** In ms: pause, buzz, pause, … */
  vibration?: number[]
  lightColor?: string
}
export interface LocalNotice {
  title: string
  body: string
  data: NoticeData
  channel: string
}
/** A plain tap; the buttons of a notification don't count. */
export interface Tap {
  id: string
  data: NoticeData
}

export interface Notifications {
  permission(): Promise<Permission>
  /** Create the channels first: Android 13 asks only once there is one. */
  requestPermission(): Promise<Permission>
  /** Creates it, or renames it. */
  setChannel(channel: Channel): Promise<void>
  /** May never settle: give it a time limit. */
  pushToken(projectId: string): Promise<string>
  onTokenChange(changed: (token: string) => void): Stop
  /** For what arrives while the app is open. Decide from memory: the system doesn't wait long. */
  decideForeground(show: (data: NoticeData | null) => boolean): void
  post(notice: LocalNotice): Promise<void>
  onTap(tapped: (tap: Tap) => void): Stop
  /** The tap that started the app, or came before it restarted; `onTap` may bring it too, with the same id. */
  launchTap(): Promise<Tap | null>
  clearLaunchTap(): Promise<void>
  /** What is shown of this chat. Never rejects. */
  clearChat(roomId: string): Promise<void>
  /** What is shown, what is planned and the number on the app's icon. Never rejects. */
  clearAll(): Promise<void>
}

export const loadNotifications = once<Notifications>(() => {
  if (!hasNative('ExpoNotificationsEmitter')) return null
  const N = require('expo-notifications') as typeof import('expo-notifications')

  const dataOf = ({ request }: Notification): NoticeData | null => request.content.data ?? null
  const tapOf = ({ actionIdentifier, notification }: NotificationResponse): Tap | null =>
    actionIdentifier === N.DEFAULT_ACTION_IDENTIFIER
      ? { id: notification.request.identifier, data: dataOf(notification) ?? {} }
      : null

  return {
    async permission() {
      const { granted, canAskAgain } = await N.getPermissionsAsync()
      return { granted, canAskAgain }
    },
    async requestPermission() {
      const { granted, canAskAgain } = await askInTurn(N.requestPermissionsAsync)
      return { granted, canAskAgain }
    },
    async setChannel({ id, name, description, importance, vibration, lightColor }) {
      await N.setNotificationChannelAsync(id, {
        name,
        description,
        importance: importance === 'max' ? N.AndroidImportance.MAX : N.AndroidImportance.DEFAULT,
        // left out rather than undefined, which the system would take for "none"
        ...(vibration && { enableVibrate: true, vibrationPattern: vibration }),
        ...(lightColor && { enableLights: true, lightColor }),
      })
    },
    pushToken: async projectId => (await N.getExpoPushTokenAsync({ projectId })).data,
    onTokenChange(changed) {
      const listener = N.addPushTokenListener(({ data }) =>
        changed(typeof data === 'string' ? data : JSON.stringify(data)),
      )
      return () => listener.remove()
    },
    decideForeground(show) {
      N.setNotificationHandler({
        async handleNotification(notification) {
          const shown = show(dataOf(notification))
          return {
            shouldShowBanner: shown,
            shouldShowList: shown,
            shouldPlaySound: shown,
            shouldSetBadge: false,
          }
        },
      })
    },
    async post({ title, body, data, channel }) {
      const content = { title, body, data, sound: 'default' }
      await N.scheduleNotificationAsync({ content, trigger: { channelId: channel } })
    },
    onTap(tapped) {
      const listener = N.addNotificationResponseReceivedListener(response => {
        const tap = tapOf(response)
        if (!tap) return
        hearTap(tap)
        tapped(tap)
      })
      return () => listener.remove()
    },
    async launchTap() {
      const response = N.getLastNotificationResponse()
      const kept = await takeKeptTap()
      return response ? tapOf(response) : kept
    },
    clearLaunchTap: async () => N.clearLastNotificationResponse(),
    async clearChat(roomId) {
      const shown = await N.getPresentedNotificationsAsync().catch(() => [])
      const read = shown.filter(notice => dataOf(notice)?.room_id === roomId)
      await Promise.allSettled(read.map(({ request }) => N.dismissNotificationAsync(request.identifier)))
    },
    async clearAll() {
      await Promise.allSettled([
        N.dismissAllNotificationsAsync(),
        N.cancelAllScheduledNotificationsAsync(),
        N.setBadgeCountAsync(0),
      ])
    },
  }
})
