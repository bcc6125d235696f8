import { type Href, router } from 'expo-router'
import { Pressable, StyleSheet } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { GlowIcon } from './GlowIcon'
import { Glyph, type IconName } from './Glyph'
import { Text } from './Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from './theme'

export interface RowButtonProps {
  icon: IconName
  tone?: 'brand' | 'danger'
  label: string
  /** Read aloud: what opens. */
  hint: string
  href: Href
}

export function RowButton({ icon, tone = 'brand', label, hint, href }: RowButtonProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const chevron = isRTLLanguage(currentLanguage()) ? 'chevron-back' : 'chevron-forward'
  return (
    <Pressable
      role="button"
      aria-label={label}
      accessibilityHint={hint}
      onPress={() => router.navigate(href)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <GlowIcon name={icon} size="sm" tone={tone} />
      <Text style={styles.label}>{label}</Text>
      <Glyph name={chevron} size={20} color={palette.muted} />
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: {
      color: palette.text,
      flex: 1,
      fontSize: 16,
      fontWeight: '500',
      minWidth: 0, // or a browser lets a long word push the arrow out
      textAlign: textStart,
    },
    pressed: { opacity: 0.6 },
    row: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 16,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 56,
      padding: spacing.md,
    },
  })
