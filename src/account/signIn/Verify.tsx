import { Redirect, useLocalSearchParams } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { api } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import { useNoScreenCapture } from '../../services/screenCapture'
import { Button } from '../../ui/Button'
import { ErrorBanner } from '../../ui/ErrorBanner'
import { isolated } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { CodeField } from '../CodeField'
import { CountdownText } from '../CountdownText'
import { attemptsLeft, mfaCodeReady } from '../mfaCode'
import { useSession } from '../session'
import { useTicks } from '../useTicks'
import { hasAgreed } from './agreement'
import { type OpeningTimes, openingTimes, timesLocked, timesRefused, waiting } from './codeTimes'
import { isDeletionKept } from './deletionKept'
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
  const [times, setTimes] = useState(() => openingTimes(opening, Date.now()))
  const [sent, setSent] = useState(false)
  const [suspension, setSuspension] = useState<Suspension | null>(null)
  const submitted = useRef('')
  const beginVerify = useRuns()
  const beginResend = useRuns()
  useNoScreenCapture('verify')

  const wait = waiting(times, Date.now())
  const isLocked = wait.lock > 0
  useTicks(isLocked || wait.resend > 0)

  const verify = useGuarded(async (entered: string) => {
    if (!mfaCodeReady(entered) || isLocked) return
    const isHere = beginVerify()
    submitted.current = entered
    setSent(false)
    try {
      const reply = await api.verifyEmailOtp(email, entered)
      setTimes({ ...times, lock: null, limitUntil: null })
      await completeSignIn(reply)
      if (isDeletionKept(reply)) backToSignIn() // which names the date
    } catch (error) {
      if (!isHere()) return
      const refused = suspensionFrom(error)
      const locked = timesLocked(times, error, Date.now())
      const left = attemptsLeft(error)
      const reason = Object(error).code
      if (refused) setSuspension(refused)
      else if (locked) setTimes(locked)
      else if (reason === 'otp_invalid' && left !== null)
        showError(t('onboarding.verify.attemptsLeft', { count: left }))
      else showError(errorMessage(t, error))
      if (reason === 'network_error') return // the code is still good
    }
    setCode('') // it works once, also for whoever comes back from the second factor
  })

  const resend = useGuarded(async () => {
    const isHere = beginResend()
    setSent(false)
    try {
      const { resend_in: seconds } = await api.requestEmailOtp(email, currentLanguage())
      setTimes({ resendAt: Date.now() + seconds * 1000, lock: null, limitUntil: null })
      setSent(true)
      submitted.current = ''
    } catch (error) {
      if (!isHere()) return
      const refused = timesRefused(times, error, Date.now())
      setTimes(refused.times)
      if (!refused.isTold) showError(errorMessage(t, error))
    }
  })

  const change = (entered: string) => {
    setCode(entered)
    if (mfaCodeReady(entered) && entered !== submitted.current) void verify.run(entered)
  }

  const lockText = (times.lock?.tier ?? 1) > 1 ? 'lockedLonger' : 'locked'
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
      {isLocked ? <CountdownText text={lockText} seconds={wait.lock} style={styles.lock} /> : null}
      <SuspendedAccountModal suspension={suspension} onClose={() => setSuspension(null)} />
      {wait.isUnlocked ? <ErrorBanner tone="info" message={t('onboarding.verify.unlocked')} /> : null}
      {sent ? <ErrorBanner tone="info" message={t('onboarding.verify.sent')} /> : null}
      <Button
        label={t(verify.busy ? 'common.loading' : 'onboarding.verify.submit')}
        disabled={!mfaCodeReady(code) || verify.busy || isLocked}
        onPress={() => verify.run(code)}
      />
      {isLocked ? null : wait.resend > 0 ? (
        <CountdownText
          text={wait.isLimited ? 'codeLimit' : 'resendInTime'}
          seconds={wait.resend}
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
