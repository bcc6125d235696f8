import { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { useReducedMotion } from './accessibility'

interface Spring {
  damping: number
  stiffness: number
  mass: number
}

/** A control that gives under the finger and springs back; it stands still under reduced motion. */
export function usePressScale(pressedScale: number, spring: Spring) {
  const still = useReducedMotion()
  const scale = useSharedValue(1)
  const to = (target: number) => () => {
    if (!still) scale.value = withSpring(target, spring)
  }
  const style = useAnimatedStyle(() => ({ transform: [{ scale: scale.value }] }))
  return { style, onPressIn: to(pressedScale), onPressOut: to(1) }
}
