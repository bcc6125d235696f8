import { Pressable, StyleSheet } from 'react-native'
import { pressFeedback } from './feedback'
import { Glyph, type IconName } from './Glyph'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface ButtonProps {
  label: string
  onPress(): void
  variant?: 'primary' | 'secondary'
  disabled?: boolean
  icon?: IconName
}

export function Button({ label, onPress, variant = 'primary', disabled = false, icon }: ButtonProps) {
  const styles = useThemedStyles(makeStyles)
  const isPrimary = variant === 'primary'
  const caption = isPrimary ? styles.primaryText : styles.secondaryText
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [
        styles.button,
        isPrimary ? styles.primary : styles.secondary,
        (pressed || disabled) && styles.dimmed,
      ]}
    >
      {icon ? <Glyph name={icon} size={19} style={caption} /> : null}
      <Text style={[styles.caption, caption]}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      borderRadius: 12,
      flexDirection: 'row',
      gap: spacing.sm,
      justifyContent: 'center',
      minHeight: 44,
      padding: spacing.md,
    },
    caption: { flexShrink: 1, fontSize: 16, fontWeight: '600', textAlign: 'center' },
    dimmed: { opacity: 0.6 },
    primary: { backgroundColor: palette.primary },
    primaryText: { color: palette.primaryText },
    secondary: { backgroundColor: palette.surface },
    secondaryText: { color: palette.primary },
  })
