import { useIsFocused } from 'expo-router'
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
import { useReducedMotion } from '../ui/accessibility'
import { Glyph, type MciName } from '../ui/Glyph'
import { usePalette } from '../ui/theme'

const BEAT = { duration: 1200, easing: Easing.inOut(Easing.sin) }

/** An icon that floats before a disc of light, for a page with little else on it. */
export function PulsingIcon({ mci, size = 40 }: { mci: MciName; size?: number }) {
  const palette = usePalette()
  const still = useReducedMotion()
  const isSeen = useIsFocused() // a tab goes on behind the others
  const progress = useSharedValue(0)
  useEffect(() => {
    if (still || !isSeen) return
    progress.value = withRepeat(withTiming(1, BEAT), -1, true)
    return () => {
      cancelAnimation(progress)
      progress.value = 0
    }
  }, [still, isSeen, progress])
  const disc = useAnimatedStyle(() => ({
    opacity: 0.18 + 0.22 * progress.value,
    transform: [{ scale: 0.9 + 0.2 * progress.value }],
  }))
  const lift = useAnimatedStyle(() => ({ transform: [{ translateY: -6 * progress.value }] }))
  const box = 2.2 * size
  const light = {
    backgroundColor: palette.glow,
    borderRadius: 0.4 * box,
    boxShadow: `0 0 24px ${palette.glow}`,
    height: 0.8 * box,
    width: 0.8 * box,
  }
  return (
    <View aria-hidden style={[styles.box, { height: box, width: box }]}>
      <Animated.View style={[styles.light, light, disc]} />
      <Animated.View style={lift}>
        <Glyph mci={mci} size={1.2 * size} color={palette.primary} />
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', alignSelf: 'center', justifyContent: 'center' },
  light: { position: 'absolute' },
})
