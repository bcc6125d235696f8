import { useEffect, useLayoutEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { securityApi } from '../services/api'
import { codeOf } from '../services/client'
import { errorMessage } from '../services/errorMessage'
import { useNoScreenCapture } from '../services/screenCapture'
import { Button } from '../ui/Button'
import { Glyph } from '../ui/Glyph'
import { isolated } from '../ui/isolated'
import { showError, showPopup } from '../ui/popups'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { useRuns } from '../ui/useRuns'
import { stepUpCode } from './awaitedCode'
import { CodeField } from './CodeField'
import { CountdownText } from './CountdownText'
import { countdownsTell, NO_WAITS, useCodeWaits, waitsAfterNoCode, waitsAfterWrongCode } from './codeWaits'
import { attemptsLeft, mfaCodeReady, onlyDigits } from './mfaCode'
import { cancelStepUp, completeStepUp, type StepUpChallenge } from './stepUp'

const RESEND_MS = 30_000

/** Has a code sent to the account's address and takes it. */
export function StepUpModal({ challenge }: { challenge: StepUpChallenge }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [email, setEmail] = useState(challenge.emailMasked)
  const [hasNoEmail, setHasNoEmail] = useState(false)
  const [code, setCode] = useState('')
  const { waits, setWaits, left } = useCodeWaits(() => NO_WAITS)
  const isLocked = left.lock > 0
  const begin = useRuns()
  const isGuarded = useNoScreenCapture('step-up')

  const send = useGuarded(async (isAsked: boolean) => {
    const isOpen = begin()
    if (!isAsked && (await stepUpCode.get())) return // a new one would end the one that the user has just looked up
    if (!isOpen()) return
    try {
      const { email_masked: sentTo, dev_code: filledIn } = await securityApi.requestStepUp()
      if (!isOpen()) return
      stepUpCode.set(true)
      if (sentTo) setEmail(sentTo)
      setCode(onlyDigits(filledIn ?? '')) // whatever stood there was an older code
      setWaits({ ...waits, attemptsLeft: null, resendAt: Date.now() + RESEND_MS })
      if (isAsked) showPopup({ message: t('onboarding.verify.sent'), tone: 'success' })
    } catch (error) {
      if (!isOpen()) return
      const after = waitsAfterNoCode(waits, error, Date.now())
      setWaits(after)
      if (codeOf(error) === 'no_email_on_file') setHasNoEmail(true)
      else if (codeOf(error) === 'rate_limited') {
        stepUpCode.set(true) // the one that has just been sent
        if (isAsked) showError(t('errors.otp_cooldown'))
      } else if (!countdownsTell(waits, after)) showError(errorMessage(t, error))
    }
  })
  useLayoutEffect(() => {
    // Before the first drawing, which would offer to send a code, but not before there is a window: a refusal that
    // comes at once would be told behind it.
    if (isGuarded) void send.run(false)
  }, [isGuarded, send.run])

  useEffect(() => () => stepUpCode.set(null), [])

  const verify = useGuarded(async () => {
    if (!canSubmit) return
    const isOpen = begin()
    try {
      await securityApi.verifyStepUp(code)
      completeStepUp(challenge.id)
    } catch (error) {
      if (!isOpen()) return
      const isLast = codeOf(error) === 'step_up_invalid' && attemptsLeft(error) === 0
      setCode('')
      setWaits(waitsAfterWrongCode(waits, error, Date.now()))
      showError(isLast ? t('errors.otp_attempts_exceeded') : errorMessage(t, error))
    }
  })
  const isWaiting = send.busy || verify.busy
  const canSubmit = !isWaiting && !isLocked && mfaCodeReady(code)

  const cancel = () => cancelStepUp(challenge.id)
  return (
    <Dialog visible={isGuarded} label={t('stepUp.title')} onBack={cancel}>
      <View style={styles.head}>
        <Glyph name="shield-checkmark-outline" size={22} color={palette.primary} />
        <Text role="heading" style={styles.title}>
          {t('stepUp.title')}
        </Text>
      </View>
      {hasNoEmail ? (
        <Text style={styles.body}>{t('stepUp.noEmail')}</Text>
      ) : (
        <>
          <Text style={styles.body}>{t('stepUp.body')}</Text>
          {email ? <Text style={styles.email}>{isolated(email)}</Text> : null}
          <CodeField
            label={t('onboarding.verify.label')}
            placeholder="123456"
            value={code}
            onChangeText={setCode}
            editable={!verify.busy && !isLocked}
            onSubmitEditing={verify.run}
          />
          {isLocked ? (
            <CountdownText text="locked" seconds={left.lock} style={styles.warning} />
          ) : waits.attemptsLeft ? (
            <Text aria-live="polite" style={styles.warning}>
              {t('onboarding.verify.attemptsLeft', { count: waits.attemptsLeft })}
            </Text>
          ) : null}
          <Button
            label={t('onboarding.verify.submit')}
            disabled={!canSubmit}
            busy={isWaiting}
            onPress={verify.run}
          />
          {left.resend > 0 && !isLocked ? (
            <CountdownText text="resendInTime" seconds={left.resend} style={styles.hint} />
          ) : (
            <Button
              variant="secondary"
              label={t('onboarding.verify.resend')}
              disabled={isWaiting || isLocked}
              onPress={() => send.run(true)}
            />
          )}
        </>
      )}
      <Button variant="secondary" label={t('group.cancel')} onPress={cancel} />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 15, lineHeight: 21 },
    email: { color: palette.text, fontSize: 16, fontWeight: '700', textAlign: 'center' },
    head: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    title: { color: palette.text, flex: 1, fontSize: 20, fontWeight: '700' },
    warning: { color: palette.danger, fontSize: 14, textAlign: 'center' },
  })
