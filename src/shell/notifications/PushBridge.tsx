import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { askWithPrimer, primerDecision, snoozedUntil } from '../../location/primerQueue'
import { loadNotifications } from '../../platform/notifications'
import { openRoute } from '../../ui/openRoute'
import { setLiveModal } from '../realtime/liveModal'
import { subscribeToTokenChanges, syncPushToken } from './pushToken'
import { subscribeToNotificationTaps } from './taps'

/** Explains the system's question before it is asked; no: not now, or not any more. */
async function mayAskForPush(): Promise<boolean> {
  const notifications = loadNotifications()
  if (!notifications) return true
  try {
    const decision = primerDecision({
      ...(await notifications.permission()),
      snoozedUntil: await snoozedUntil('notifications'),
      now: Date.now(),
    })
    return decision === 'ask' ? await askWithPrimer('notifications') : decision !== 'snoozed'
  } catch {
    return true
  }
}

/** Pushes reach the user who is signed in, and a tap on one leads to its screen. */
export function PushBridge() {
  const { t } = useTranslation()
  const router = useRouter()
  useEffect(() => {
    let left = false
    const sync = () => void syncPushToken(t, () => left)
    void mayAskForPush().then(yes => {
      if (yes && !left) sync()
    })
    const stopTokens = subscribeToTokenChanges(sync)
    const stopTaps = subscribeToNotificationTaps(route => {
      setLiveModal(null)
      openRoute(router, route)
    })
    return () => {
      left = true
      stopTokens()
      stopTaps()
    }
  }, [t, router])
  return null
}
