import { type ComponentRef, type Ref, useState } from 'react'
import { StyleSheet, TextInput, type TextInputProps } from 'react-native'
import { staysOnReturn } from '../platform/keyboard'
import { fontsReady } from './fonts'
import { useOff } from './sentForm'
import { inputDirectionStyle } from './textDirection'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'
import { fontStyleFor } from './typeface'

export interface InputProps extends TextInputProps {
  /** Keeps a value left to right in every language: addresses and codes. */
  ltr?: boolean
  /** Its value can't be taken as it is. */
  invalid?: boolean
  ref?: Ref<ComponentRef<typeof TextInput>>
}

/** A bare line to type in, for whoever draws its label elsewhere: most want a `TextField`. */
export function Input({ ltr, invalid = false, style, onFocus, onBlur, ...input }: InputProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { disabled, isPale } = useOff()
  const [isFocused, setIsFocused] = useState(false)
  const flat = StyleSheet.flatten(style) ?? {}
  const sample = input.value || input.placeholder || ''
  return (
    <TextInput
      aria-invalid={invalid}
      keyboardAppearance={palette.scheme}
      placeholderTextColor={palette.muted}
      {...staysOnReturn}
      {...input}
      editable={!disabled && input.editable}
      onFocus={event => {
        setIsFocused(true)
        onFocus?.(event)
      }}
      onBlur={event => {
        setIsFocused(false)
        onBlur?.(event)
      }}
      style={[
        styles.input,
        style,
        isFocused && styles.focused,
        invalid && styles.invalid,
        isPale && styles.pale,
        inputDirectionStyle(sample, flat.textAlign, ltr && input.value ? 'ltr' : undefined),
        fontsReady() ? fontStyleFor(flat, sample) : undefined,
      ]}
    />
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    focused: { borderColor: palette.primary },
    input: {
      borderColor: palette.border,
      borderRadius: 10,
      borderWidth: 1,
      color: palette.text,
      fontSize: 16,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm + 4,
    },
    invalid: { borderColor: palette.danger, borderWidth: 2 },
    pale: { opacity: 0.6 },
  })
