import { Redirect, useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'
import { useSession } from '../../account/session'
import { HOME } from '../../ui/openRoute'
import { inviteCodeFromUrl, savePendingInvite } from './pendingInvite'

/** Keeps the invitation of a shared link for whoever is signed in by then, and goes on to the start. */
export function ShareLinkEntry() {
  const { session } = useSession()
  const { code = '' } = useLocalSearchParams<{ code: string }>()
  useEffect(() => {
    const invite = inviteCodeFromUrl(`/a/${code}`)
    if (invite) savePendingInvite(invite)
  }, [code])
  return <Redirect href={session ? HOME : '/'} />
}
