import { Pressable, StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { tapFeedback } from './feedback'
import { GlowIcon, type GlowTone } from './GlowIcon'
import type { IconName } from './Glyph'
import { usePressScale } from './usePressScale'

const SPRING = { damping: 14, stiffness: 420, mass: 0.5 }

export interface IconButtonProps {
  icon: IconName
  /** Read aloud; nothing is written on it. */
  label: string
  onPress(): void
  tone?: 'primary' | Exclude<GlowTone, 'brand'>
  filled?: boolean
  disabled?: boolean
}

export function IconButton({ icon, label, onPress, tone = 'primary', filled, disabled }: IconButtonProps) {
  const { style, onPressIn, onPressOut } = usePressScale(0.88, SPRING)
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      hitSlop={4}
      onPressIn={onPressIn}
      onPressOut={onPressOut}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={[styles.button, disabled && styles.disabled]}
    >
      <Animated.View style={style}>
        <GlowIcon
          name={icon}
          tone={tone === 'primary' ? 'brand' : tone}
          variant={filled ? 'filled' : 'ring'}
        />
      </Animated.View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: { height: 44, width: 44 }, // not as wide as a column that it stands in
  disabled: { opacity: 0.45 },
})
