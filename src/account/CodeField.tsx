import { useIsFocused } from 'expo-router'
import { type ComponentProps, type ComponentRef, useEffect, useRef } from 'react'
import { StyleSheet, type TextInput } from 'react-native'
import { TextField } from '../ui/TextField'
import { useThemedStyles } from '../ui/theme'
import { cleanMfaCode } from './mfaCode'

/** A phone lets nobody write in a field that opens again before it has drawn that. */
const DRAWN_MS = 50

export interface CodeFieldProps extends ComponentProps<typeof TextField> {
  /** It takes a recovery code too, which has letters. */
  recoveryAllowed?: boolean
}

/**
 * For a one-time code. It keeps only what a code can hold, also of a whole sentence that is pasted, and has the
 * keyboard whenever something can be typed into it.
 */
export function CodeField({
  recoveryAllowed = false,
  editable = true,
  autoFocus = true,
  onChangeText,
  ...field
}: CodeFieldProps) {
  const styles = useThemedStyles(makeStyles)
  const input = useRef<ComponentRef<typeof TextInput>>(null)
  const isFocused = useIsFocused()
  const isOpen = editable && isFocused
  const isWanted = useRef(autoFocus)
  useEffect(() => {
    if (!isOpen) return input.current?.blur() // an older phone would leave it the focus, without the keyboard
    if (!isWanted.current) return
    const timer = setTimeout(() => input.current?.focus(), DRAWN_MS)
    return () => clearTimeout(timer)
  }, [isOpen])
  return (
    <TextField
      ref={input}
      autoFocus={autoFocus}
      autoComplete="one-time-code"
      autoCorrect={false}
      inputMode={recoveryAllowed ? 'text' : 'numeric'}
      autoCapitalize={recoveryAllowed ? 'characters' : 'none'}
      onFocus={() => {
        isWanted.current = true // whoever has begun to type goes on after a wrong code
      }}
      onChangeText={text => onChangeText?.(cleanMfaCode(text, recoveryAllowed))}
      {...field}
      editable={editable}
      style={[styles.code, field.style]}
    />
  )
}

const makeStyles = () =>
  StyleSheet.create({
    code: { fontSize: 24, letterSpacing: 4, textAlign: 'center', writingDirection: 'ltr' },
  })
