import { useRouter } from 'expo-router'
import { useRef } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { activityQrApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import { isWithin } from '../../services/isWithin'
import { useRealtime } from '../../shell/realtime/realtime'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { redeemFriendCode } from './redeemCode'
import { classifyScan } from './scanCodes'

/** A camera reads a code that is still in view over and over. What is wrong with it is read first. */
const SAME_AGAIN_MS = 5000

/**
 * For a window that takes codes: a friend's asks the server who that is, an activity's opens it, and nothing else
 * leaves the phone. `onDone` closes the window.
 */
export function useCodes(onDone: () => void) {
  const { t } = useTranslation()
  const router = useRouter()
  const { socket } = useRealtime()
  const begin = useRuns()
  const last = useRef({ text: '', at: 0 })

  const { busy, run: take } = useGuarded(async (text: string) => {
    const isHere = begin()
    const scan = classifyScan(text)
    try {
      if (scan.kind === 'invalid') {
        showError(t('scanner.notMevra'))
        return
      }
      if (scan.kind === 'friend') {
        await redeemFriendCode(socket, scan.code, isHere)
        if (isHere()) onDone()
        return
      }
      const { activity } = await activityQrApi.scan(scan.code)
      if (!isHere()) return
      onDone()
      // the window has to be gone before the next screen comes
      setTimeout(() => router.navigate({ pathname: '/activity/[id]', params: { id: activity.id } }))
    } catch (error) {
      if (isHere()) showError(errorMessage(t, error))
    } finally {
      last.current = { text, at: Date.now() }
    }
  })
  const see = (text: string) => {
    const { current } = last
    if (text !== current.text || !isWithin(SAME_AGAIN_MS, current.at, Date.now())) void take(text)
  }
  /** `see` is for the camera, `take` for what was typed. */
  return { busy, take, see }
}
