import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { useReducedMotion } from '../../ui/accessibility'

const PULSE = { duration: 1600, easing: Easing.out(Easing.quad) }

/** A halo that spreads from the middle of its parent, again and again; with reduced motion it stands still. */
export function PulseRing({ color, size }: { color: string; size: number }) {
  const still = useReducedMotion()
  const progress = useSharedValue(0)
  useEffect(() => {
    progress.value = 0
    if (!still) progress.value = withRepeat(withTiming(1, PULSE), -1)
    return () => cancelAnimation(progress)
  }, [still, progress])
  const pulse = useAnimatedStyle(() => ({
    opacity: 0.55 * (1 - progress.value),
    transform: [{ scale: 1 + 0.6 * progress.value }],
  }))
  return (
    <View style={styles.middle}>
      <Animated.View
        style={[{ backgroundColor: color, borderRadius: size / 2, height: size, width: size }, pulse]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  middle: {
    alignItems: 'center',
    inset: 0,
    justifyContent: 'center',
    pointerEvents: 'none',
    position: 'absolute',
  },
})
