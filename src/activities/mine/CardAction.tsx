import type { ReactNode } from 'react'
import { ActivityIndicator, Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { pressFeedback } from '../../ui/feedback'
import type { IconName, MciName } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'

export interface CardActionProps {
  label: string
  onPress(): void
  icon?: IconName
  mci?: MciName
  /** Takes something away; `asked`: it has been pressed once and waits for the second press. */
  danger?: boolean | 'asked'
  busy?: boolean
  /** Beside the label. */
  children?: ReactNode
}

/** One of several small buttons at the end of a card. */
export function CardAction({ label, onPress, icon, mci, danger, busy = false, children }: CardActionProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const caption = [
    styles.label,
    danger && styles.dangerLabel,
    danger === 'asked' && { color: palette.background },
  ]
  const hasIcon = icon !== undefined || mci !== undefined
  return (
    <Pressable
      role="button"
      // TalkBack reads what a button asks before the second press only where that is a label of its own
      aria-label={busy ? t('common.loading') : danger ? label : undefined}
      aria-busy={busy}
      disabled={busy}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [
        styles.action,
        danger && styles.danger,
        danger === 'asked' && styles.asked,
        pressed && styles.pressed,
      ]}
    >
      {busy ? <ActivityIndicator color={danger ? palette.danger : palette.primary} /> : null}
      {!busy && hasIcon ? (
        <IconText icon={icon} mci={mci} style={caption} containerStyle={styles.shrinks}>
          {label}
        </IconText>
      ) : null}
      {!busy && !hasIcon ? <Text style={caption}>{label}</Text> : null}
      {children}
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    action: {
      alignItems: 'center',
      borderColor: palette.border,
      borderRadius: 22,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      justifyContent: 'center',
      maxWidth: '100%',
      minHeight: 44,
      minWidth: 44,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    asked: { backgroundColor: palette.danger },
    danger: { borderColor: palette.danger },
    dangerLabel: { color: palette.danger },
    label: { color: palette.primary, flexShrink: 1, fontSize: 15, fontWeight: '600' },
    pressed: { opacity: 0.6 },
    shrinks: { flexShrink: 1 },
  })
