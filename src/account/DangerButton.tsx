import { ActivityIndicator, Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { pressFeedback } from '../ui/feedback'
import { Glyph, type IconName } from '../ui/Glyph'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'

export interface DangerButtonProps {
  label: string
  /** Where the label alone doesn't say what it is about. */
  spokenLabel?: string
  onPress(): void
  icon?: IconName
  /** Drawn as a frame, for an action that is not the point of the screen. */
  outlined?: boolean
  disabled?: boolean
  /** A spinner stands in for the label. */
  busy?: boolean
}

export function DangerButton({
  label,
  spokenLabel = label,
  onPress,
  icon,
  outlined = false,
  disabled = false,
  busy = false,
}: DangerButtonProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const color = outlined ? palette.danger : palette.background
  return (
    <Pressable
      role="button"
      aria-label={busy ? t('common.loading') : spokenLabel}
      aria-busy={busy}
      aria-disabled={disabled || busy}
      disabled={disabled || busy}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [
        styles.button,
        !outlined && styles.filled,
        (pressed || disabled) && styles.dimmed,
      ]}
    >
      {busy ? (
        <ActivityIndicator color={color} />
      ) : (
        <>
          {icon ? <Glyph name={icon} size={19} color={color} /> : null}
          <Text style={[styles.label, { color }]}>{label}</Text>
        </>
      )}
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      borderColor: palette.danger,
      borderRadius: 12,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      justifyContent: 'center',
      minHeight: 44,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    dimmed: { opacity: 0.6 },
    filled: { backgroundColor: palette.danger },
    label: { flexShrink: 1, fontSize: 16, fontWeight: '600', textAlign: 'center' },
  })
