import { useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { FieldLabel } from './FieldLabel'
import { Input, type InputProps } from './Input'
import { showError } from './popups'
import { Text } from './Text'
import { type Palette, spacing, textStart, useThemedStyles } from './theme'

export interface TextFieldProps extends Omit<InputProps, 'invalid'> {
  label: string
  /** What is wrong with the value. It stands below the field, and is read aloud when it appears. */
  error?: string | null | false
}

export function TextField({ label, error, maxLength, onChangeText, ...input }: TextFieldProps) {
  const { t } = useTranslation()
  /** The system's own limit would cut a pasted text without a word. */
  const write = (text: string) => {
    if (maxLength && text.length > maxLength) showError(t('errors.field_too_long'))
    onChangeText?.(text.slice(0, maxLength).replace(/[\uD800-\uDBFF]$/, '')) // no half character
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
