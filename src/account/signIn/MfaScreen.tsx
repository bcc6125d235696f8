import { Redirect, router } from 'expo-router'
import { useEffect, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { api } from '../../services/api'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { MfaChallenge } from '../../services/records/account'
import { useNoScreenCapture } from '../../services/screenCapture'
import { sessionGuard } from '../../services/sessionGuard'
import { Button } from '../../ui/Button'
import { ErrorBanner } from '../../ui/ErrorBanner'
import { isolated } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { CodeField } from '../CodeField'
import { mfaChallenge, setMfaChallenge } from '../mfaChallenge'
import { mfaCodeReady, refusedCodeText } from '../mfaCode'
import { useSession } from '../session'
import { isDeletionKept } from './deletionKept'
import { backToSignIn, ToSignIn } from './ToSignIn'

/** The second step of a sign-in. */
export function MfaScreen() {
  const { pending } = useSession()
  const [challenge, setChallenge] = useState(mfaChallenge)
  useEffect(
    () => () => {
      if (mfaChallenge() === challenge) setMfaChallenge(null) // whoever leaves begins anew
    },
    [challenge],
  )
  if (pending) return <Redirect href="/profile-setup" />
  if (!challenge) return <ToSignIn />
  return <EnterCode challenge={challenge} onExpired={() => setChallenge(null)} />
}

function EnterCode({ challenge, onExpired }: { challenge: MfaChallenge; onExpired(): void }) {
  const { t } = useTranslation()
  const { completeSignIn } = useSession()
  const { mfa_token: token, recovery_allowed: recoveryAllowed } = challenge
  const isByEmail = challenge.method === 'email'
  const [code, setCode] = useState('')
  const [resent, setResent] = useState(false)
  const beginVerify = useRuns()
  const beginResend = useRuns()
  const isReady = mfaCodeReady(code, recoveryAllowed)
  useNoScreenCapture('mfa')

  const verify = useGuarded(async () => {
    if (!isReady) return
    const isHere = beginVerify()
    const isMine = sessionGuard()
    setResent(false)
    try {
      const reply = await api.mfaVerify(token, code)
      if (!isMine()) return // somebody else has signed in meanwhile
      await completeSignIn(reply)
      if (isDeletionKept(reply)) backToSignIn() // which names the date
    } catch (error) {
      if (!isHere()) return
      if (codeOf(error) !== 'network_error') setCode('')
      showError(refusedCodeText(t, error))
      if (codeOf(error) === 'mfa_token_invalid') onExpired()
    }
  })

  const resend = useGuarded(async () => {
    const isHere = beginResend()
    try {
      await api.mfaResend(token)
      setResent(true)
    } catch (error) {
      if (isHere()) showError(errorMessage(t, error))
    }
  })

  return (
    <Screen
      scroll
      title={t('mfa.title')}
      subtitle={
        isByEmail ? t('mfa.emailBody', { email: isolated(challenge.email_masked ?? '') }) : t('mfa.totpBody')
      }
    >
      <CodeField
        label={t('mfa.codeLabel')}
        value={code}
        onChangeText={setCode}
        recoveryAllowed={recoveryAllowed}
        editable={!verify.busy}
        onSubmitEditing={verify.run}
      />
      {resent ? <ErrorBanner tone="info" message={t('mfa.resent')} /> : null}
      <Button label={t('mfa.verify')} disabled={!isReady || verify.busy} onPress={verify.run} />
      {recoveryAllowed ? <ErrorBanner tone="info" message={t('mfa.recoveryHint')} /> : null}
      {isByEmail ? (
        <Button variant="secondary" label={t('mfa.resend')} disabled={resend.busy} onPress={resend.run} />
      ) : null}
      <Button variant="secondary" label={t('common.back')} onPress={() => router.back()} />
    </Screen>
  )
}
