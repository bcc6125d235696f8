import { StyleSheet, View } from 'react-native'
import { CodeField } from '../account/CodeField'
import { StepUpHost } from '../account/StepUpHost'
import { useTranslation } from '../i18n/i18n'
import { useNoScreenCapture } from '../services/screenCapture'
import { Button } from '../ui/Button'
import { ErrorBanner } from '../ui/ErrorBanner'
import { isolated } from '../ui/isolated'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { TextButton } from '../ui/TextButton'
import { TextField } from '../ui/TextField'
import { type Palette, textStart, useThemedStyles } from '../ui/theme'
import { phoneAuthAvailability, RECAPTCHA_CONTAINER_ID } from './phoneAuth'
import { usePhoneVerification } from './usePhoneVerification'

export interface PhoneVerifyModalProps {
  visible: boolean
  onClose(): void
  onVerified(): void
}

/** Lets the user prove a phone number. Keep it mounted: a code may be on its way while it is closed. */
export function PhoneVerifyModal({ visible, onClose, onVerified }: PhoneVerifyModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const verification = usePhoneVerification(onVerified)
  const availability = phoneAuthAvailability()
  const isGuarded = useNoScreenCapture('phone-verify', visible)

  return (
    <Dialog visible={visible && isGuarded} onBack={onClose} title={t('phoneVerify.title')}>
      <Text style={styles.body}>{t('phoneVerify.why')}</Text>
      {availability !== 'ok' ? (
        <ErrorBanner tone="info" message={t(`phoneVerify.${availability}`)} />
      ) : verification.step === 'phone' ? (
        <EnterNumber {...verification} />
      ) : (
        <EnterCode {...verification} />
      )}
      <View>
        <View id={RECAPTCHA_CONTAINER_ID} />
        <TextButton label={t('friendFound.notNow')} onPress={onClose} />
      </View>
      {visible ? <StepUpHost /> : null}
    </Dialog>
  )
}

type Verification = ReturnType<typeof usePhoneVerification>

function EnterNumber({ number, setNumber, e164, send }: Verification) {
  const { t } = useTranslation()
  return (
    <>
      <TextField
        label={t('phoneVerify.phoneLabel')}
        placeholder="050-1234567"
        value={number}
        onChangeText={setNumber}
        inputMode="tel"
        autoComplete="tel"
        ltr
      />
      <Button label={t('phoneVerify.send')} disabled={!e164} busy={send.busy} onPress={send.run} />
    </>
  )
}

function EnterCode({ e164, code, setCode, verify, changeNumber }: Verification) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <>
      <Text style={styles.body}>{t('phoneVerify.sentTo', { phone: isolated(e164 ?? '') })}</Text>
      <CodeField
        label={t('phoneVerify.codeLabel')}
        placeholder="123456"
        value={code}
        onChangeText={setCode}
      />
      <Button
        label={t('phoneVerify.confirm')}
        disabled={code.length !== 6}
        busy={verify.busy}
        onPress={verify.run}
      />
      <TextButton label={t('phoneVerify.changeNumber')} onPress={changeNumber} />
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 15, textAlign: textStart },
  })
