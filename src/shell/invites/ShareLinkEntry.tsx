import { useLocalSearchParams, useRouter } from 'expo-router'
import { useEffect } from 'react'
import { useSession } from '../../account/session'
import { SHARE_PATH } from '../../services/records/activities'
import { HOME } from '../../ui/openRoute'
import { inviteCodeFromUrl } from './inviteLinks'
import { savePendingInvite } from './pendingInvite'

/** Keeps the invitation of a shared link for whoever is signed in by then, and goes on to the start. */
export function ShareLinkEntry() {
  const { session } = useSession()
  const router = useRouter()
  const { code = '' } = useLocalSearchParams<{ code: string }>()
  useEffect(() => {
    const invite = inviteCodeFromUrl(SHARE_PATH + code)
    if (invite) savePendingInvite(invite)
  }, [code])
  useEffect(() => {
    router.dismissTo(session ? HOME : '/') // in the running app that start is still there, below this screen
  }, [router, session])
  return null
}
