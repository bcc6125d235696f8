import { Redirect, useLocalSearchParams } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { api } from '../../services/api'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import { useNoScreenCapture } from '../../services/screenCapture'
import { sessionGuard } from '../../services/sessionGuard'
import { Button } from '../../ui/Button'
import { ErrorBanner } from '../../ui/ErrorBanner'
import { isolated } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { signInCode } from '../awaitedCode'
import { CodeField } from '../CodeField'
import { CountdownText } from '../CountdownText'
import { countdownsTell, NO_WAITS, useCodeWaits, waitsAfterNoCode, waitsAfterWrongCode } from '../codeWaits'
import { attemptsLeft, mfaCodeReady } from '../mfaCode'
import { useSession } from '../session'
import { hasAgreed } from './agreement'
import { isDeletionKept } from './deletionKept'
import { type OpeningTimes, openingWaits } from './openingTimes'
import { SuspendedAccountModal } from './SuspendedAccountModal'
import { type Suspension, suspensionFrom } from './suspension'
import { backToSignIn, ToSignIn } from './ToSignIn'

type Params = OpeningTimes & { email?: string }

/** Takes the code that the sign-in screen has had sent to an address. */
export function Verify() {
  const { pending } = useSession()
  const { email, ...opening } = useLocalSearchParams() as Params
  if (pending) return <Redirect href="/profile-setup" />
  if (!email || !hasAgreed(email)) return <ToSignIn />
  return <EnterCode email={email} opening={opening} />
}

function EnterCode({ email, opening }: { email: string; opening: OpeningTimes }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { completeSignIn } = useSession()
  const [code, setCode] = useState('')
  const [sent, setSent] = useState(false)
  const [suspension, setSuspension] = useState<Suspension | null>(null)
  const submitted = useRef('')
  const beginVerify = useRuns()
  const beginResend = useRuns()
  useNoScreenCapture('verify')
  useEffect(() => {
    signInCode.set(email)
    return () => signInCode.set(null)
  }, [email])

  const { waits, setWaits, left } = useCodeWaits(() => openingWaits(opening, Date.now()))
  const isLocked = left.lock > 0

  const verify = useGuarded(async (entered: string) => {
    if (!mfaCodeReady(entered) || isLocked) return
    const isHere = beginVerify()
    const isMine = sessionGuard()
    submitted.current = entered
    setSent(false)
    try {
      const reply = await api.verifyEmailOtp(email, entered)
      if (!isMine()) return // somebody else has signed in meanwhile
      signInCode.set(null) // it works once, and the second factor may be in another app as well
      setWaits({ ...waits, lock: null, limitUntil: null })
      await completeSignIn(reply)
      if (isDeletionKept(reply)) backToSignIn() // which names the date
    } catch (error) {
      if (!isHere()) return
      const refused = suspensionFrom(error)
      const after = waitsAfterWrongCode(waits, error, Date.now())
      const tries = attemptsLeft(error)
      setWaits(after)
      if (refused) setSuspension(refused)
      else if (codeOf(error) === 'otp_invalid' && tries !== null)
        showError(t('onboarding.verify.attemptsLeft', { count: tries }))
      else if (!countdownsTell(waits, after)) showError(errorMessage(t, error))
      if (codeOf(error) === 'network_error') return // the code is still good
    }
    setCode('') // it works once, also for whoever comes back from the second factor
  })

  const resend = useGuarded(async () => {
    const isHere = beginResend()
    setSent(false)
    try {
      const { resend_in: seconds } = await api.requestEmailOtp(email, currentLanguage())
      setWaits({ ...NO_WAITS, resendAt: Date.now() + seconds * 1000 })
      setSent(true)
      if (isHere()) signInCode.set(email)
      submitted.current = ''
    } catch (error) {
      if (!isHere()) return
      const after = waitsAfterNoCode(waits, error, Date.now())
      setWaits(after)
      if (!countdownsTell(waits, after)) showError(errorMessage(t, error))
    }
  })

  const change = (entered: string) => {
    setCode(entered)
    if (mfaCodeReady(entered) && entered !== submitted.current) void verify.run(entered)
  }

  const lockText = (waits.lock?.tier ?? 1) > 1 ? 'lockedLonger' : 'locked'
  return (
    <Screen
      scroll
      title={t('onboarding.verify.title')}
      subtitle={t('onboarding.verify.subtitle', { email: isolated(email) })}
    >
      <CodeField
        label={t('onboarding.verify.label')}
        value={code}
        onChangeText={change}
        editable={!verify.busy && !isLocked && !suspension}
        style={isLocked && styles.dimmed}
      />
      {isLocked ? <CountdownText text={lockText} seconds={left.lock} style={styles.lock} /> : null}
      <SuspendedAccountModal suspension={suspension} onClose={() => setSuspension(null)} />
      {left.isUnlocked ? <ErrorBanner tone="info" message={t('onboarding.verify.unlocked')} /> : null}
      {sent ? <ErrorBanner tone="info" message={t('onboarding.verify.sent')} /> : null}
      <Button
        label={t(verify.busy ? 'common.loading' : 'onboarding.verify.submit')}
        disabled={!mfaCodeReady(code) || verify.busy || isLocked}
        onPress={() => verify.run(code)}
      />
      {isLocked ? null : left.resend > 0 ? (
        <CountdownText
          text={left.isLimited ? 'codeLimit' : 'resendInTime'}
          seconds={left.resend}
          style={styles.wait}
        />
      ) : (
        <Button
          variant="secondary"
          label={t('onboarding.verify.resend')}
          disabled={resend.busy}
          onPress={resend.run}
        />
      )}
      <Button variant="secondary" label={t('onboarding.verify.changeEmail')} onPress={backToSignIn} />
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dimmed: { opacity: 0.5 },
    lock: {
      borderColor: palette.danger,
      borderRadius: 10,
      borderWidth: 1,
      color: palette.text,
      fontSize: 15,
      padding: spacing.md,
    },
    wait: { color: palette.muted, fontSize: 14, textAlign: 'center' },
  })
