import { useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { FieldLabel } from './FieldLabel'
import { Input, type InputProps } from './Input'
import { Text } from './Text'
import { type Palette, spacing, textStart, useThemedStyles } from './theme'

export interface TextFieldProps extends Omit<InputProps, 'invalid'> {
  label: string
  /** What is wrong with the value. It stands below the field, and is read aloud when it appears. */
  error?: string | null | false
}

export function TextField({ label, error, ...input }: TextFieldProps) {
  const styles = useThemedStyles(makeStyles)
  const errorId = useId()
  return (
    <View style={styles.field}>
      <FieldLabel aria-hidden>{label}</FieldLabel>
      <Input
        aria-label={label}
        aria-describedby={error ? errorId : undefined}
        {...input}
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
