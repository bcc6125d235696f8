import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { activityQrApi } from '../../services/api'
import { ApiError, codeOf } from '../../services/client'
import { onComeback } from '../../ui/comeback'
import { presentAppBanner } from '../notifications/banners'
import { setLiveModal } from '../realtime/liveModal'
import { getInvitedActivity, setInvitedActivity } from './invitedActivity'
import { type Opening, onPendingInvite, openPendingInvites } from './pendingInvite'

const isGone = (error: unknown) => error instanceof ApiError && (error.status === 404 || error.status === 400)

/** Doubles with each refusal. */
const AGAIN_MS = 2000

/** Opens the activity that the user was invited to, as soon as somebody is signed in. */
export function InviteRouter() {
  const { t } = useTranslation()
  const router = useRouter()

  useEffect(() => {
    let here = true
    let busy = false
    let calledAgain = false
    let again: ReturnType<typeof setTimeout> | undefined
    let pauseMs = AGAIN_MS

    const open = async (code: string): Promise<Opening> => {
      if (!here) return 'left'
      try {
        const { activity } = await activityQrApi.scan(code)
        if (!here) return 'left'
        setLiveModal(null)
        setInvitedActivity(`/activity/${activity.id}`)
        router.navigate({ pathname: '/activity/[id]', params: { id: activity.id } })
      } catch (error) {
        if (!here) return 'left'
        if (!isGone(error)) {
          clearTimeout(again)
          // a comeback tells that the server is there again, but nothing that it is no longer busy
          if (codeOf(error) !== 'network_error') again = setTimeout(run, pauseMs)
          pauseMs *= 2
          return 'failed'
        }
        const [title, body] = [t('invite.goneTitle'), t('invite.goneBody')]
        presentAppBanner({ id: `invite-${code}`, title, body, href: '/' })
      }
      return 'done'
    }
    const run = async () => {
      calledAgain = true
      if (busy) return
      busy = true
      while (calledAgain) {
        calledAgain = false
        await openPendingInvites(open)
      }
      busy = false
      if (here && getInvitedActivity() === 'opening') setInvitedActivity(null)
    }

    setInvitedActivity('opening') // at once: the questions of the start come before it is known whether there is one
    void run()
    const stop = onPendingInvite(run)
    const stopComebacks = onComeback(run) // what could not be opened for lack of an answer
    return () => {
      here = false
      clearTimeout(again)
      stop()
      stopComebacks()
    }
  }, [t, router])
  return null
}
