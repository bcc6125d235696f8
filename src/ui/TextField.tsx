import type { ComponentRef, Ref } from 'react'
import { TextInput as Input, StyleSheet, type TextInputProps, View } from 'react-native'
import { fontsReady } from './fonts'
import { Text } from './Text'
import { inputDirectionStyle } from './textDirection'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from './theme'
import { fontStyleFor } from './typeface'

export interface TextFieldProps extends TextInputProps {
  label: string
  /** Keeps a value left to right in every language: addresses and codes. */
  ltr?: boolean
  ref?: Ref<ComponentRef<typeof Input>>
}

export function TextField({ label, ltr, style, ...input }: TextFieldProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const flat = StyleSheet.flatten(style) ?? {}
  const sample = input.value || input.placeholder || ''
  return (
    <View style={styles.field}>
      <Text aria-hidden style={styles.label}>
        {label}
      </Text>
      <Input
        aria-label={label}
        keyboardAppearance={palette.scheme}
        placeholderTextColor={palette.muted}
        {...input}
        style={[
          styles.input,
          style,
          inputDirectionStyle(sample, flat.textAlign, ltr && input.value ? 'ltr' : undefined),
          fontsReady() ? fontStyleFor(flat, sample) : undefined,
        ]}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    field: { gap: spacing.xs },
    input: {
      borderColor: palette.border,
      borderRadius: 10,
      borderWidth: 1,
      color: palette.text,
      fontSize: 16,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm + 4,
    },
    label: { color: palette.muted, fontSize: 14, textAlign: textStart },
  })
