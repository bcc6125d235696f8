import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { IconText } from '../ui/IconText'
import { isolated } from '../ui/isolated'
import { Text } from '../ui/Text'
import { TextField } from '../ui/TextField'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import { deviceDialCode } from './phoneNumbers'
import { checkProfilePhone, filterPhoneInput } from './profilePhone'

export interface PhoneFieldProps {
  value: string
  onChange(value: string): void
  /** A save was refused because of it. */
  showInvalid?: boolean
}

/** The profile's own number, which nobody else sees. */
export function PhoneField({ value, onChange, showInvalid = false }: PhoneFieldProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [rejectedChar, setRejectedChar] = useState(false)
  const [leftField, setLeftField] = useState(false)
  const check = value.trim() ? checkProfilePhone(value, deviceDialCode()) : null
  // a number that is still being typed is no wrong one
  const isWrong = rejectedChar || showInvalid || (leftField && check?.ok === false)

  const change = (text: string) => {
    const filtered = filterPhoneInput(text)
    setRejectedChar(filtered.rejected)
    setLeftField(false)
    onChange(filtered.value)
  }
  return (
    <View style={styles.field}>
      <TextField
        label={t('profilePhone.label')}
        placeholder={t('profilePhone.placeholder')}
        accessibilityHint={t('profilePhone.hint')}
        error={isWrong && t('profilePhone.invalid')}
        value={value}
        onChangeText={change}
        onBlur={() => setLeftField(true)}
        inputMode="tel"
        autoComplete="tel"
        autoCorrect={false}
        enterKeyHint="done"
        ltr
      />
      {isWrong ? null : check?.ok ? (
        <Text style={styles.hint}>{`${t('profilePhone.normalized')} ${isolated(check.e164)}`}</Text>
      ) : (
        <IconText icon="lock-closed" style={styles.hint}>
          {t('profilePhone.hint')}
        </IconText>
      )}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    field: { gap: spacing.xs },
    hint: { color: palette.muted, fontSize: 13, textAlign: textStart },
  })
