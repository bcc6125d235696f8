import { Pressable, StyleSheet } from 'react-native'
import { pressFeedback } from './feedback'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface AskingLinkProps {
  label: string
  /** Where the text alone doesn't say what it takes away. */
  accessibilityLabel?: string
  /** One more press does it. */
  armed: boolean
  disabled?: boolean
  onPress(): void
}

/** Takes something away, so it is quiet until it is pressed, and then asks. */
export function AskingLink({
  label,
  accessibilityLabel = label,
  armed,
  disabled = false,
  onPress,
}: AskingLinkProps) {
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
      style={({ pressed }) => [styles.link, (pressed || disabled) && styles.dimmed]}
    >
      <Text style={[styles.text, armed && styles.armed]}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    armed: { color: palette.danger, textDecorationLine: 'underline' },
    dimmed: { opacity: 0.6 },
    link: { alignSelf: 'center', justifyContent: 'center', minHeight: 44, paddingHorizontal: spacing.md },
    text: { color: palette.muted, fontSize: 15, fontWeight: '600', textAlign: 'center' },
  })
