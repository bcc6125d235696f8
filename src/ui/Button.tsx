import { ActivityIndicator, Pressable, StyleSheet, useWindowDimensions } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { pressFeedback } from './feedback'
import { fittingSize } from './fittingSize'
import { Glyph, type IconName } from './Glyph'
import { inAppDirection } from './isolated'
import { useOff } from './sentForm'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

/** What is left and right of the words of the widest button: two paddings on each side, and an icon. */
const BESIDE = 4 * spacing.md + 32
/** The height of a line, for a text of size 1. */
const LINE = 20 / 16

export interface ButtonProps {
  label: string
  /** Where the label alone doesn't say what it is about. */
  accessibilityLabel?: string
  onPress(): void
  /** The last two take something away; the outlined one is not the point of its screen. */
  variant?: 'primary' | 'secondary' | 'danger' | 'dangerOutline'
  disabled?: boolean
  /** What it began still runs: a spinner stands in for the label. */
  busy?: boolean
  icon?: IconName
}

export function Button({
  label,
  accessibilityLabel = label,
  onPress,
  variant = 'primary',
  disabled: isOff,
  busy = false,
  icon,
}: ButtonProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const caption = styles[`${variant}Text`]
  const { disabled, isPale } = useOff(isOff)
  const { width, fontScale } = useWindowDimensions()
  const fontSize = Math.min(styles.caption.fontSize, fittingSize(label, (width - BESIDE) / fontScale))
  return (
    <Pressable
      role="button"
      aria-label={busy ? t('common.loading') : accessibilityLabel}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.button, styles[variant], (pressed || isPale) && styles.dimmed]}
    >
      {busy ? (
        <ActivityIndicator color={caption.color} />
      ) : (
        <Text style={[styles.caption, { fontSize, lineHeight: Math.round(fontSize * LINE) }, caption]}>
          {icon ? inAppDirection('') : null /* the icon is a letter, and would turn the line its own way */}
          {icon ? <Glyph name={icon} size={19} style={caption} /> : null}
          {icon ? '\u00A0\u00A0' : null /* on the first line, beside its words */}
          {label}
        </Text>
      )}
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      borderRadius: 12,
      flexDirection: 'row',
      justifyContent: 'center',
      minHeight: 44,
      padding: spacing.md,
    },
    caption: { flexShrink: 1, fontSize: 16, fontWeight: '600', minWidth: 0, textAlign: 'center' },
    danger: { backgroundColor: palette.danger },
    dangerOutline: { borderColor: palette.danger, borderWidth: 1 },
    dangerOutlineText: { color: palette.danger },
    dangerText: { color: palette.background },
    dimmed: { opacity: 0.6 },
    primary: { backgroundColor: palette.primary },
    primaryText: { color: palette.primaryText },
    secondary: { backgroundColor: palette.surface },
    secondaryText: { color: palette.primary },
  })
