import { type ComponentProps, type ReactNode, useEffect } from 'react'
import { type StyleProp, useWindowDimensions, type ViewStyle } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import Animated, {
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useReducedMotion } from './accessibility'
import { tapFeedback } from './feedback'
import { ACTIVE_OFFSET, resistedOffset, type SwipeDirection, stepForDrag, swipeStep } from './swipeMaths'

const EXIT_MS = 140
const RETURN_SPRING = { damping: 20, stiffness: 320, mass: 0.6 }
const ENTER_SPRING = { damping: 22, stiffness: 260, mass: 0.6 }
/** How far out the new content begins, as a part of the way that the old one went. */
const REENTRY = 0.35
const FADED = 0.25

/** One swipe, kept where the render thread reads it. Several areas may share it, and then move together. */
export interface SwipeHandle {
  x: SharedValue<number>
  width: SharedValue<number>
  rtl: SharedValue<boolean>
  canNext: SharedValue<boolean>
  canPrev: SharedValue<boolean>
  reduce: SharedValue<boolean>
  onStep(direction: SwipeDirection): void
  /** Moves and fades what slides. */
  style: ComponentProps<typeof Animated.View>['style']
}

export interface SwipeFeed {
  rtl: boolean
  canStep(direction: SwipeDirection): boolean
  onStep(direction: SwipeDirection): void
  /** How far the content slides; the window's width unless told otherwise. */
  span?: number
}

export function useSwipeFeed({ rtl, canStep, onStep, span }: SwipeFeed): SwipeHandle {
  const window = useWindowDimensions().width
  const still = useReducedMotion()
  const slide = span ?? window
  const next = canStep('next')
  const prev = canStep('prev')

  const x = useSharedValue(0)
  const width = useSharedValue(slide)
  const toTheLeft = useSharedValue(rtl)
  const canNext = useSharedValue(next)
  const canPrev = useSharedValue(prev)
  const reduce = useSharedValue(still)
  useEffect(() => {
    width.value = slide
    toTheLeft.value = rtl
    canNext.value = next
    canPrev.value = prev
    reduce.value = still
  }, [slide, rtl, next, prev, still, width, toTheLeft, canNext, canPrev, reduce])

  const style = useAnimatedStyle(() => ({
    opacity: interpolate(Math.abs(x.value), [0, Math.max(width.value, 1)], [1, FADED], 'clamp'),
    transform: [{ translateX: x.value }],
  }))
  return {
    x,
    width,
    rtl: toTheLeft,
    canNext,
    canPrev,
    reduce,
    onStep(direction) {
      tapFeedback()
      onStep(direction)
    },
    style,
  }
}

export interface SwipeAreaProps {
  swipe: SwipeHandle
  /** False: the area stays where it is, and its owner moves a part of the content with `swipe.style`. */
  animate?: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Content that a swipe takes away, to come back as its neighbour. */
export function SwipeArea({ swipe, animate = true, style, children }: SwipeAreaProps) {
  const { x, width, rtl, canNext, canPrev, reduce, onStep } = swipe
  const touchedX = useSharedValue(0)
  const pan = usePanGesture({
    // @ts-expect-error: only the detector is said to take it, and loses it. A browser would leave no touch for scrolling
    touchAction: 'pan-y',
    activeOffsetX: [-ACTIVE_OFFSET, ACTIVE_OFFSET],
    failOffsetY: [-ACTIVE_OFFSET, ACTIVE_OFFSET], // the page itself scrolls
    onBegin: event => {
      'worklet'
      touchedX.value = event.absoluteX // the gesture's own translation begins later, when it is sure
    },
    onUpdate: event => {
      'worklet'
      const dx = event.absoluteX - touchedX.value
      const open = stepForDrag(dx, rtl.value) === 'next' ? canNext.value : canPrev.value
      x.value = resistedOffset(dx, open, width.value)
    },
    onDeactivate: event => {
      'worklet'
      const dx = event.absoluteX - touchedX.value
      const step = event.canceled ? null : swipeStep(dx, event.velocityX, width.value, rtl.value)
      const open = step === 'next' ? canNext.value : step === 'prev' && canPrev.value
      if (!step || !open) {
        x.value = reduce.value ? 0 : withSpring(0, { ...RETURN_SPRING, velocity: event.velocityX })
        return
      }
      if (reduce.value) {
        x.value = 0
        scheduleOnRN(onStep, step)
        return
      }
      const out = dx > 0 ? width.value : -width.value
      x.value = withTiming(out, { duration: EXIT_MS }, finished => {
        'worklet'
        if (!finished) return // another touch has taken over
        scheduleOnRN(onStep, step)
        x.value = -REENTRY * out
        x.value = withSpring(0, ENTER_SPRING)
      })
    },
  })
  return (
    <GestureDetector gesture={pan}>
      <Animated.View style={[style, animate && swipe.style]}>{children}</Animated.View>
    </GestureDetector>
  )
}
