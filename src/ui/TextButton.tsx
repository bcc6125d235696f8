import { Pressable, StyleSheet } from 'react-native'
import { pressFeedback } from './feedback'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface TextButtonProps {
  label: string
  /** Where the text alone doesn't say what it does. */
  accessibilityLabel?: string
  onPress(): void
  disabled?: boolean
  /** For what takes something away: no, it is quiet; yes, one more press does it. */
  asks?: boolean
}

/** The way past a screen, below its button. */
export function TextButton({
  label,
  accessibilityLabel = label,
  onPress,
  disabled = false,
  asks,
}: TextButtonProps) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      disabled={disabled}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.button, (pressed || disabled) && styles.dimmed]}
    >
      <Text style={[styles.label, asks === false && styles.quiet, asks && styles.asking]}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    asking: { color: palette.danger, textDecorationLine: 'underline' },
    button: {
      alignItems: 'center',
      alignSelf: 'center',
      justifyContent: 'center',
      maxWidth: '100%', // its words go on below
      minHeight: 44,
      paddingHorizontal: spacing.md,
    },
    dimmed: { opacity: 0.6 },
    label: { color: palette.primary, fontSize: 15, fontWeight: '600', textAlign: 'center' },
    quiet: { color: palette.muted },
  })
