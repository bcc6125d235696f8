import { useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { FieldLabel } from './FieldLabel'
import { Input, type InputProps } from './Input'
import { showError } from './popups'
import { Text } from './Text'
import { type Palette, spacing, textStart, useThemedStyles } from './theme'
import { withinLimit } from './withinLimit'

export interface TextFieldProps extends Omit<InputProps, 'invalid'> {
  label: string
  /** What is wrong with the value. It stands below the field, and is read aloud when it appears. */
  error?: string | null | false
}

export function TextField({ label, error, maxLength, onChangeText, ...input }: TextFieldProps) {
  const { t } = useTranslation()
  const write = (text: string) => {
    const isTooLong = maxLength !== undefined && text.length > maxLength
    if (isTooLong) showError(t('errors.field_too_long')) // the system's own limit would cut it without a word
    onChangeText?.(isTooLong ? withinLimit(input.value ?? '', text, maxLength) : text)
  }
  const styles = useThemedStyles(makeStyles)
  const errorId = useId()
  return (
    <View style={styles.field}>
      <FieldLabel aria-hidden>{label}</FieldLabel>
      <Input
        aria-label={label}
        aria-describedby={error ? errorId : undefined}
        {...input}
        onChangeText={write}
        invalid={Boolean(error)}
        accessibilityHint={error || input.accessibilityHint} // a phone knows no description
      />
      {error ? (
        <Text id={errorId} role="alert" style={styles.error}>
          {error}
        </Text>
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    error: { color: palette.danger, fontSize: 14, textAlign: textStart },
    field: { gap: spacing.sm },
  })
