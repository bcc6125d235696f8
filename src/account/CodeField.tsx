import { useIsFocused } from 'expo-router'
import { type ComponentProps, type ComponentRef, useEffect, useRef } from 'react'
import { StyleSheet, type TextInput } from 'react-native'
import { TextField } from '../ui/TextField'
import { useThemedStyles } from '../ui/theme'

/** For a one-time code. It has the keyboard whenever something can be typed into it. */
export function CodeField({ editable = true, autoFocus = true, ...field }: ComponentProps<typeof TextField>) {
  const styles = useThemedStyles(makeStyles)
  const input = useRef<ComponentRef<typeof TextInput>>(null)
  const isFocused = useIsFocused()
  const isOpen = autoFocus && editable && isFocused
  useEffect(() => {
    if (isOpen) input.current?.focus() // a field that was closed for a moment has lost it
  }, [isOpen])
  return (
    <TextField
      ref={input}
      autoFocus={autoFocus}
      autoComplete="one-time-code"
      autoCorrect={false}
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
