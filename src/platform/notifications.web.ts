import { askGrant, grantOf, lacks, onEmit, record, setSettings, settingsOf } from './hook'
import type { NoticeData, Notifications } from './notifications'
import { once } from './once'

/** Shows nothing: a test reads in the hook's calls what a phone would have shown. */
export const loadNotifications = once<Notifications>(() => {
  if (lacks('notifications')) return null
  let decide: (data: NoticeData | null) => boolean = () => true
  const arrive = (data: NoticeData | null) => record('notifications', decide(data) ? 'shown' : 'hidden', data)
  onEmit('notifications', 'push', (data?: NoticeData) => arrive(data ?? null))

  return {
    permission: async () => grantOf('notifications', 'permission'),
    requestPermission: async () => askGrant('notifications', 'permission'),
    setChannel: async channel => record('notifications', 'channel', channel),
    pushToken: async () => settingsOf('notifications').token,
    onTokenChange: changed => onEmit('notifications', 'token', changed),
    decideForeground(show) {
      decide = show
    },
    async post(notice) {
      record('notifications', 'post', notice)
      arrive(notice.data)
    },
    onTap: tapped => onEmit('notifications', 'tap', tapped),
    launchTap: async () => settingsOf('notifications').launchTap,
    clearLaunchTap: async () => setSettings('notifications', { launchTap: null }),
    clearChat: async roomId => record('notifications', 'clearChat', roomId),
    clearAll: async () => record('notifications', 'clearAll'),
  }
})
