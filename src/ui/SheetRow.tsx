import { Pressable, StyleSheet } from 'react-native'
import { tapFeedback } from './feedback'
import { Glyph, type IconName } from './Glyph'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'

export interface SheetRowProps {
  icon: IconName
  label: string
  danger?: boolean
  disabled?: boolean
  onPress(): void
}

/** One thing to choose from a window. Lists of them stand in a view of their own, without gaps. */
export function SheetRow({ icon, label, danger = false, disabled = false, onPress }: SheetRowProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.row, (pressed || disabled) && styles.dimmed]}
    >
      <Glyph name={icon} size={22} color={danger ? palette.danger : palette.text} />
      <Text style={[styles.label, danger && styles.danger]}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    danger: { color: palette.danger },
    dimmed: { opacity: 0.6 },
    label: { color: palette.text, flexShrink: 1, fontSize: 16 },
    row: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 52,
      paddingVertical: spacing.sm,
    },
  })
