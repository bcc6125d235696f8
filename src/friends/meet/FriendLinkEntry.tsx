import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useSession } from '../../account/session'
import { t } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import { sessionGuard } from '../../services/sessionGuard'
import { useRealtime } from '../../shell/realtime/realtime'
import { openRoute } from '../../ui/openRoute'
import { showError } from '../../ui/popups'
import { redeemFriendCode } from './redeemCode'
import { classifyScan } from './scanCodes'

/** A friend's code that the phone's own camera has read. */
export function FriendLinkEntry() {
  const { session } = useSession()
  const { socket } = useRealtime()
  const router = useRouter()
  const navigation = useNavigation()
  const { code = '' } = useLocalSearchParams<{ code: string }>()
  const isSent = useRef(false)
  const isSignedIn = session !== null

  useEffect(() => {
    if (!isSignedIn) {
      router.dismissTo('/')
      return
    }
    if (!socket || isSent.current) return
    isSent.current = true
    const scan = classifyScan(`mevra://friend/${code}`)
    if (scan.kind === 'invalid') showError(t('scanner.notMevra'))
    else redeemFriendCode(socket, scan.code, sessionGuard()).catch(error => showError(errorMessage(t, error)))

    const below = navigation.getState()?.routes.at(-2)?.name
    if (below && below !== '(tabs)')
      router.back() // something may be half written there; whoever is found shows above it
    else openRoute(router, '/buddies')
  }, [isSignedIn, socket, code, router, navigation])
  return null
}
