import { Pressable, StyleSheet, View } from 'react-native'
import { tapFeedback } from './feedback'
import { Glyph, type IconName } from './Glyph'
import { Switch } from './Switch'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'

export interface SwitchRowProps {
  label: string
  value: boolean
  onChange(value: boolean): void
  icon?: IconName
  /** What it does. */
  hint?: string
  /** Why it is as it is: it can't be changed, or something else is needed first. */
  note?: string
  disabled?: boolean
}

/** The whole row is one switch, to press and to read aloud; the drawn one only shows its state. */
export function SwitchRow({ label, value, onChange, icon, hint, note, disabled = false }: SwitchRowProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  return (
    <Pressable
      role="switch"
      aria-checked={value}
      aria-disabled={disabled}
      aria-label={label}
      accessibilityHint={[hint, note].filter(Boolean).join(' ') || undefined}
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onChange(!value)
      }}
      style={({ pressed }) => [styles.row, (pressed || disabled) && styles.dimmed]}
    >
      {icon ? <Glyph name={icon} size={22} color={palette.primary} /> : null}
      <View style={styles.texts}>
        <Text style={styles.label}>{label}</Text>
        {hint ? <Text style={styles.hint}>{hint}</Text> : null}
        {note ? <Text style={styles.note}>{note}</Text> : null}
      </View>
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.inert}>
        <Switch
          value={value}
          disabled={disabled}
          focusable={false}
          trackColor={{ false: palette.border, true: palette.primary }}
          thumbColor={palette.background}
        />
      </View>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dimmed: { opacity: 0.6 },
    hint: { color: palette.muted, fontSize: 13 },
    inert: { pointerEvents: 'none' },
    label: { color: palette.text, fontSize: 16, fontWeight: '500' },
    note: { color: palette.warning, fontSize: 13 },
    row: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 56,
      paddingVertical: spacing.sm,
    },
    texts: { flex: 1, gap: 2 },
  })
