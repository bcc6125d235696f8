import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { activityQrApi } from '../../services/api'
import { ApiError } from '../../services/client'
import { onServerBack } from '../../services/reachability'
import { presentAppBanner } from '../notifications/banners'
import { setLiveModal } from '../realtime/liveModal'
import { type Opening, onPendingInvite, openPendingInvites } from './pendingInvite'

const isGone = (error: unknown) => error instanceof ApiError && (error.status === 404 || error.status === 400)

/** Opens the activity that the user was invited to, as soon as somebody is signed in. */
export function InviteRouter() {
  const { t } = useTranslation()
  const router = useRouter()

  useEffect(() => {
    let here = true
    let busy = false

    const open = async (code: string): Promise<Opening> => {
      if (!here) return 'left'
      try {
        const { activity } = await activityQrApi.scan(code)
        if (!here) return 'left'
        setLiveModal(null)
        router.navigate({ pathname: '/activity/[id]', params: { id: activity.id } })
      } catch (error) {
        if (!here) return 'left'
        if (!isGone(error)) return 'failed'
        const [title, body] = [t('invite.goneTitle'), t('invite.goneBody')]
        presentAppBanner({ id: `invite-${code}`, title, body, href: '/' })
      }
      return 'done'
    }
    const run = async () => {
      if (busy) return // the run that is under way takes this one too
      busy = true
      await openPendingInvites(open)
      busy = false
    }

    void run()
    const stop = onPendingInvite(run)
    const stopBack = onServerBack(run) // a link that was opened offline
    return () => {
      here = false
      stop()
      stopBack()
    }
  }, [t, router])
  return null
}
