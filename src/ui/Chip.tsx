import { Pressable, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useLargeTargets } from './accessibility'
import { tapFeedback } from './feedback'
import { Glyph, type MciName } from './Glyph'
import { Gradient } from './Gradient'
import { useOff } from './sentForm'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles, withAlpha } from './theme'
import { usePressScale } from './usePressScale'

const SPRING = { damping: 15, stiffness: 420, mass: 0.5 }

export interface ChipProps {
  label: string
  selected: boolean
  onPress(): void
  /** `lg` measures 44 points, as all do with larger targets. */
  size?: 'lg' | 'md' | 'sm'
  accessibilityLabel?: string
  disabled?: boolean
  icon?: MciName
}

export function Chip({
  label,
  selected,
  onPress,
  size = 'md',
  accessibilityLabel,
  disabled: isOff,
  icon,
}: ChipProps) {
  const { disabled, isPale } = useOff(isOff)
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const large = useLargeTargets() || size === 'lg'
  const { style, onPressIn, onPressOut } = usePressScale(0.94, SPRING)
  const small = size === 'sm'
  const color = selected ? palette.primaryText : palette.text
  return (
    <Animated.View style={[styles.place, style]}>
      <Pressable
        role="radio"
        aria-checked={selected}
        aria-label={accessibilityLabel ?? label}
        disabled={disabled}
        hitSlop={small ? 4 : 0}
        onPressIn={onPressIn}
        onPressOut={onPressOut}
        onPress={() => {
          tapFeedback()
          onPress()
        }}
        style={[
          styles.pill,
          small && styles.small,
          large && styles.large,
          selected && styles.selected,
          isPale && styles.disabled,
        ]}
      >
        {selected ? <Gradient colors={[palette.primary, palette.accent]} style={styles.fill} /> : null}
        <View style={[styles.edge, selected && styles.selectedEdge]} />
        {icon ? <Glyph mci={icon} size={small ? 16 : 19} color={color} /> : null}
        {/* as wide as before when it is selected, or it would push the next ones to another line */}
        <Text style={[styles.label, small && styles.smallLabel, { color }]}>{label}</Text>
      </Pressable>
    </Animated.View>
  )
}

const makeStyles = (palette: Palette) => {
  const light = palette.scheme === 'light'
  return StyleSheet.create({
    disabled: { opacity: 0.4 },
    edge: {
      backgroundColor: `rgba(255,255,255,${light ? 0.9 : 0.18})`,
      height: 1,
      insetInline: 10,
      pointerEvents: 'none',
      position: 'absolute',
      top: 0,
    },
    fill: StyleSheet.absoluteFill,
    label: { flexShrink: 1, fontSize: 15 },
    large: { justifyContent: 'center', minHeight: 44, minWidth: 44 },
    pill: {
      alignItems: 'center',
      backgroundColor: palette.glass,
      borderColor: palette.glassBorder,
      borderRadius: 28, // a full round on one line at every text size, and no text cut off on several
      borderWidth: 1,
      boxShadow: `0 3px 6px rgba(0,0,0,${light ? 0.08 : 0.35})`,
      flexDirection: 'row',
      gap: 6,
      overflow: 'hidden',
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    place: { maxWidth: '100%' },
    selected: {
      borderColor: palette.primary,
      boxShadow: `0 3px 10px ${withAlpha(palette.glow, 0.55)}`,
    },
    selectedEdge: { backgroundColor: 'rgba(255,255,255,0.45)' },
    small: { paddingHorizontal: spacing.sm + 4, paddingVertical: spacing.xs + 2 },
    smallLabel: { fontSize: 14 },
  })
}
