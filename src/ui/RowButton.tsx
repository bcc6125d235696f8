import { type Href, router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { tapFeedback } from './feedback'
import { Glyph, type IconName } from './Glyph'
import { ROW_ICON, RowLabel } from './RowLabel'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'

const CHEVRON = 18

export type RowButtonProps = {
  icon: IconName
  tone?: 'brand' | 'danger'
  label: string
  /** What is chosen there now. */
  value?: string
  /** Read aloud: what opens. */
  hint?: string
} & (
  | { href: Href }
  /** `expanded`: whether what it opens stands below it. */
  | { onPress(): void; expanded?: boolean }
)

function endIcon(way: { href: Href } | { expanded?: boolean }): IconName | null {
  if ('href' in way) return isRTLLanguage(currentLanguage()) ? 'chevron-back' : 'chevron-forward'
  if (way.expanded === undefined) return null
  return way.expanded ? 'chevron-up' : 'chevron-down'
}

/** A row of a list that leads on. Lists stand in a `<Card rows>`. */
export function RowButton({ icon, tone = 'brand', label, value, hint, ...way }: RowButtonProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const chevron = endIcon(way)
  return (
    <Pressable
      role="button"
      aria-label={value ? `${label}: ${value}` : label}
      aria-expanded={'href' in way ? undefined : way.expanded}
      accessibilityHint={hint}
      onPress={() => {
        tapFeedback()
        if ('href' in way) router.navigate(way.href)
        else way.onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Glyph name={icon} size={ROW_ICON} color={tone === 'danger' ? palette.danger : palette.primary} />
      <View style={styles.texts}>
        <RowLabel label={label} endWidth={CHEVRON} hasIcon />
        {value ? <Text style={styles.value}>{value}</Text> : null}
      </View>
      {chevron ? <Glyph name={chevron} size={CHEVRON} color={palette.muted} /> : null}
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    pressed: { opacity: 0.6 },
    row: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 48,
      paddingVertical: spacing.sm,
    },
    // the value goes below a label that leaves no room for it
    texts: {
      alignItems: 'center',
      columnGap: spacing.sm,
      flex: 1,
      flexDirection: 'row',
      flexWrap: 'wrap',
      justifyContent: 'space-between',
    },
    value: { color: palette.muted, flexShrink: 1, fontSize: 14 },
  })
