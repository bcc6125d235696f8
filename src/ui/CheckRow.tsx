import { useId } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { tapFeedback } from './feedback'
import { Glyph } from './Glyph'
import { useOff } from './sentForm'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'

export interface CheckRowProps {
  checked: boolean
  onToggle(): void
  label: string
  hint?: string
  /** For a choice that takes something away. */
  danger?: boolean
  /** The last press still runs. */
  busy?: boolean
  disabled?: boolean
}

export function CheckRow({
  checked,
  onToggle,
  label,
  hint,
  danger = false,
  busy = false,
  disabled = false,
}: CheckRowProps) {
  const form = useOff()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const hintId = useId()
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      aria-label={label}
      accessibilityHint={hint}
      aria-describedby={hint ? hintId : undefined} // a browser knows no hint
      aria-busy={busy}
      disabled={disabled || form.disabled}
      hitSlop={6}
      onPress={() => {
        tapFeedback()
        onToggle()
      }}
      style={({ pressed }) => [styles.row, (pressed || form.isPale) && styles.dimmed]}
    >
      <Tick checked={checked} danger={danger} />
      <View style={styles.texts}>
        <Text style={styles.label}>{label}</Text>
        {hint ? (
          <Text id={hintId} style={styles.hint}>
            {hint}
          </Text>
        ) : null}
      </View>
      {busy ? <ActivityIndicator color={palette.primary} /> : null}
    </Pressable>
  )
}

/** The box alone, for a row that has links in its text. */
export function Tick({ checked, danger = false }: Pick<CheckRowProps, 'checked' | 'danger'>) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const fill = danger ? palette.danger : palette.primary
  return (
    <View style={[styles.box, checked && { backgroundColor: fill, borderColor: fill }]}>
      {checked ? <Glyph name="checkmark" size={16} color={palette.background} /> : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    box: {
      alignItems: 'center',
      borderColor: palette.muted,
      borderRadius: 6,
      borderWidth: 2,
      height: 24,
      justifyContent: 'center',
      width: 24,
    },
    dimmed: { opacity: 0.6 },
    hint: { color: palette.muted, fontSize: 13 },
    label: { alignSelf: 'flex-start', color: palette.text, fontSize: 16, fontWeight: '600' },
    row: { flexDirection: 'row', gap: spacing.md, minHeight: 44, paddingVertical: spacing.xs },
    texts: { flex: 1, gap: 2 },
  })
