import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { openUrl } from '../platform/links'
import { securityApi } from '../services/api'
import type { SecondFactorStatus, TotpEnrolment } from '../services/records/account'
import { useNoScreenCapture } from '../services/screenCapture'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { IconText } from '../ui/IconText'
import { NotLoaded } from '../ui/NotLoaded'
import { showError } from '../ui/popups'
import { QrCode } from '../ui/QrCode'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { nativeDir, type Palette, spacing, useThemedStyles, webLtr } from '../ui/theme'
import { useCopied } from '../ui/useCopied'
import { useGuarded } from '../ui/useGuarded'
import { useLoaded } from '../ui/useLoaded'
import { authenticatorCode } from './awaitedCode'
import { CodeField } from './CodeField'
import { mfaCodeReady, refusedCodeText } from './mfaCode'
import { isStepUpCancelled, withStepUp } from './stepUp'

/** What the user is doing, with what only this one step knows: the key and the codes are never shown again. */
type Step =
  | { mode: 'idle' | 'regenerate' | 'disable' }
  | { mode: 'setup'; enrolment: TotpEnrolment }
  | { mode: 'codes'; codes: string[] }

const IDLE: Step = { mode: 'idle' }

/** The answer to the last step was lost, and the server has taken it: nothing is left to do there. */
function isOver({ mode }: Step, { totp_enabled: isOn }: SecondFactorStatus): boolean {
  return isOn ? mode === 'setup' : mode === 'disable' || mode === 'regenerate'
}

export function TwoStepSettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { reply: status, setReply: setStatus, error, load } = useLoaded(securityApi.mfaStatus)
  const [chosen, setChosen] = useState(IDLE)
  const step = status && isOver(chosen, status) ? IDLE : chosen
  const [code, setCode] = useState('')
  useNoScreenCapture('two-step')

  useEffect(() => {
    void authenticatorCode.get().then(enrolment => {
      if (enrolment) setChosen(now => (now === IDLE ? { mode: 'setup', enrolment } : now))
    })
    return () => authenticatorCode.set(null)
  }, [])

  const go = (next: Step) => {
    authenticatorCode.set(next.mode === 'setup' ? next.enrolment : null)
    setChosen(next)
    setCode('')
  }

  const showFailure = (failure: unknown) => {
    if (!isStepUpCancelled(failure)) showError(refusedCodeText(t, failure))
  }

  const enable = useGuarded(async () => {
    try {
      go({ mode: 'setup', enrolment: await withStepUp(securityApi.mfaBegin) })
    } catch (failure) {
      showFailure(failure)
    }
  })

  const recoveryAllowed = step.mode === 'disable'
  const submit = useGuarded(async () => {
    if (!mfaCodeReady(code, recoveryAllowed)) return
    try {
      if (step.mode === 'disable') {
        await securityApi.mfaDisable(code)
        setStatus({ totp_enabled: false, recovery_codes_left: 0 })
        go(IDLE)
      } else {
        const call = step.mode === 'setup' ? securityApi.mfaConfirm : securityApi.mfaRecoveryCodes
        const { recovery_codes: codes } = await call(code)
        setStatus({ totp_enabled: true, recovery_codes_left: codes.length })
        go({ mode: 'codes', codes })
      }
    } catch (failure) {
      setCode('')
      showFailure(failure)
    }
    void load() // also after a failure: the answer may have been lost on its way, not the request
  })

  const codeCard = (label: string, action: string, intro?: ReactNode) => (
    <Card style={styles.card}>
      {intro}
      <CodeField
        autoFocus={step.mode !== 'setup'} // there the code to scan comes first
        label={label}
        value={code}
        onChangeText={setCode}
        recoveryAllowed={recoveryAllowed}
        editable={!submit.busy}
        onSubmitEditing={submit.run}
      />
      <Button
        label={action}
        disabled={submit.busy || !mfaCodeReady(code, recoveryAllowed)}
        onPress={submit.run}
      />
      <Button
        variant="secondary"
        label={t(submit.busy ? 'friendMenu.close' : 'report.cancel')}
        onPress={() => go(IDLE)}
      />
    </Card>
  )

  return (
    <Screen scroll>
      <Text style={styles.hint}>{t('twoStep.intro')}</Text>
      <Card style={styles.card}>
        <IconText icon="mail-outline" style={styles.text}>
          {t('twoStep.newDevice')}
        </IconText>
        {status ? (
          <IconText icon="key-outline" style={styles.text}>
            {status.totp_enabled
              ? t('twoStep.totpOn', { count: status.recovery_codes_left ?? 0 })
              : t('twoStep.totpOff')}
          </IconText>
        ) : (
          <NotLoaded error={error} load={load} />
        )}
      </Card>

      {step.mode === 'idle' && status?.totp_enabled === false ? (
        <Button icon="key-outline" label={t('twoStep.enable')} disabled={enable.busy} onPress={enable.run} />
      ) : null}
      {step.mode === 'idle' && status?.totp_enabled ? (
        <>
          <Button
            variant="secondary"
            icon="refresh-outline"
            label={t('twoStep.newCodes')}
            onPress={() => go({ mode: 'regenerate' })}
          />
          <Button
            variant="secondary"
            icon="close-outline"
            label={t('twoStep.disable')}
            onPress={() => go({ mode: 'disable' })}
          />
        </>
      ) : null}
      {step.mode === 'setup'
        ? codeCard(t('twoStep.confirmLabel'), t('twoStep.confirm'), <Enrolment {...step.enrolment} />)
        : null}
      {step.mode === 'regenerate' ? codeCard(t('twoStep.newCodesLabel'), t('twoStep.newCodes')) : null}
      {step.mode === 'disable' ? codeCard(t('twoStep.disableLabel'), t('twoStep.disable')) : null}
      {step.mode === 'codes' ? <RecoveryCodes codes={step.codes} onDone={() => go(IDLE)} /> : null}
    </Screen>
  )
}

function Enrolment({ secret, otpauth_url: link }: TotpEnrolment) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <>
      <Text style={styles.text}>{t('twoStep.scan')}</Text>
      <QrCode value={link} size={200} />
      <Text {...webLtr} selectable style={[styles.secret, nativeDir('ltr')]}>
        {secret.match(/.{1,4}/g)?.join(' ')}
      </Text>
      <CopyButton label={t('twoStep.copyKey')} text={secret} />
      {/^otpauth:/i.test(link) ? (
        <Button
          variant="secondary"
          icon="open-outline"
          label={t('twoStep.openApp')}
          onPress={() => {
            openUrl(link).catch(() => undefined) // no such app on this phone: there is the code to scan
          }}
        />
      ) : null}
    </>
  )
}

function RecoveryCodes({ codes, onDone }: { codes: string[]; onDone(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Card style={styles.card}>
      <Text role="heading" style={styles.title}>
        {t('twoStep.recoveryTitle')}
      </Text>
      <Text style={styles.text}>{t('twoStep.recoveryBody')}</Text>
      <Text {...webLtr} selectable style={[styles.secret, nativeDir('ltr')]}>
        {codes.join('\n')}
      </Text>
      <CopyButton label={t('twoStep.copyCodes')} text={codes.join('\n')} />
      <Button label={t('twoStep.done')} onPress={onDone} />
    </Card>
  )
}

function CopyButton({ label, text }: { label: string; text: string }) {
  const { copied, copy } = useCopied()
  if (!copy) return null
  return (
    <Button
      variant="secondary"
      icon={copied ? 'checkmark-outline' : 'copy-outline'}
      label={label}
      onPress={() => copy(text, true)}
    />
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: { gap: spacing.md },
    hint: { color: palette.muted, fontSize: 14 },
    secret: { color: palette.text, fontSize: 17, fontWeight: '600', lineHeight: 26, textAlign: 'center' },
    text: { color: palette.text, fontSize: 15 },
    title: { color: palette.text, fontSize: 18, fontWeight: '700' },
  })
