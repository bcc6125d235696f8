import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import {
  GestureDetector,
  GestureHandlerRootView,
  useExclusiveGestures,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
  useTapGesture,
} from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useReducedMotion } from '../../ui/accessibility'
import { clampOffset, containSize, DOUBLE_TAP_SCALE, focalOffset, pinchScale, settleScale } from './zoomMaths'

const SPRING = { damping: 22, stiffness: 220, mass: 0.6 }
/** A scale above this counts as enlarged. */
const ZOOMED = 1.01
/** Between the two taps of a double one: a single tap has to wait for it. */
const SECOND_TAP_MS = 250
/** A finger that goes further is no tap, however short its way took. */
const TAP_SLOP = 10

/** A browser would enlarge the whole page: a gesture that is off leaves it every touch. */
const OWN_TOUCHES: object = { touchAction: 'none' }

export interface ZoomableViewProps {
  /** Of the content itself, which is drawn fitted inside the view. */
  contentWidth?: number
  contentHeight?: number
  /** On a tap while nothing is enlarged; else it makes the content small again. */
  onSingleTap?(): void
  doubleTap?: boolean
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Lets two fingers enlarge what it holds, and one finger move it then. */
export function ZoomableView({
  contentWidth = 0,
  contentHeight = 0,
  onSingleTap,
  doubleTap = true,
  style,
  children,
}: ZoomableViewProps) {
  const still = useReducedMotion()
  const [isZoomed, setZoomed] = useState(false)
  const frame = useSharedValue({ width: 0, height: 0 })
  const scale = useSharedValue(1)
  const x = useSharedValue(0)
  const y = useSharedValue(0)
  const start = useSharedValue({ scale: 1, x: 0, y: 0, focalX: 0, focalY: 0 })

  const box = () => {
    'worklet'
    return containSize(frame.value.width, frame.value.height, contentWidth, contentHeight)
  }
  const settle = (wantedScale: number, wantedX: number, wantedY: number) => {
    'worklet'
    const { width, height } = box()
    const settled = settleScale(wantedScale)
    const to = (value: number) => (still ? value : withSpring(value, SPRING))
    scale.value = to(settled)
    x.value = to(clampOffset(wantedX, frame.value.width, width, settled))
    y.value = to(clampOffset(wantedY, frame.value.height, height, settled))
    scheduleOnRN(setZoomed, settled > ZOOMED)
  }

  const pinch = usePinchGesture({
    onActivate: event => {
      'worklet'
      start.value = {
        scale: scale.value,
        x: x.value,
        y: y.value,
        focalX: event.focalX - frame.value.width / 2,
        focalY: event.focalY - frame.value.height / 2,
      }
    },
    onUpdate: event => {
      'worklet'
      const from = start.value
      const next = pinchScale(from.scale, event.scale)
      const focalX = event.focalX - frame.value.width / 2
      const focalY = event.focalY - frame.value.height / 2
      scale.value = next
      x.value = focalOffset(from.x, from.focalX, focalX, from.scale, next)
      y.value = focalOffset(from.y, from.focalY, focalY, from.scale, next)
    },
    onDeactivate: () => {
      'worklet'
      settle(scale.value, x.value, y.value)
    },
  })
  const pan = usePanGesture({
    enabled: isZoomed, // else it would take every touch from the controls of a video
    maxPointers: 1,
    onActivate: () => {
      'worklet'
      start.value = { ...start.value, x: x.value, y: y.value }
    },
    onUpdate: event => {
      'worklet'
      const { width, height } = box()
      x.value = clampOffset(start.value.x + event.translationX, frame.value.width, width, scale.value)
      y.value = clampOffset(start.value.y + event.translationY, frame.value.height, height, scale.value)
    },
  })
  const twice = useTapGesture({
    enabled: doubleTap,
    numberOfTaps: 2,
    maxDelay: SECOND_TAP_MS,
    maxDistance: TAP_SLOP,
    onActivate: event => {
      'worklet'
      if (isZoomed) {
        settle(1, 0, 0)
        return
      }
      const dx = event.x - frame.value.width / 2
      const dy = event.y - frame.value.height / 2
      settle(
        DOUBLE_TAP_SCALE,
        focalOffset(0, dx, dx, 1, DOUBLE_TAP_SCALE),
        focalOffset(0, dy, dy, 1, DOUBLE_TAP_SCALE),
      )
    },
  })
  const tapped = () => onSingleTap?.()
  const once = useTapGesture({
    enabled: onSingleTap !== undefined,
    maxDistance: TAP_SLOP,
    onActivate: () => {
      'worklet'
      if (isZoomed) settle(1, 0, 0)
      else scheduleOnRN(tapped)
    },
  })
  const taps = useExclusiveGestures(twice, once)
  const all = useSimultaneousGestures(pinch, pan, taps)

  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: x.value }, { translateY: y.value }, { scale: scale.value }],
  }))
  return (
    <GestureHandlerRootView style={[styles.fill, OWN_TOUCHES, style]}>
      <GestureDetector gesture={all}>
        <View
          collapsable={false}
          onLayout={({ nativeEvent: { layout } }) => {
            const { width, height } = containSize(layout.width, layout.height, contentWidth, contentHeight)
            frame.value = { width: layout.width, height: layout.height }
            // on a phone that has been turned, it would lie beside the frame
            x.value = clampOffset(x.value, layout.width, width, scale.value)
            y.value = clampOffset(y.value, layout.height, height, scale.value)
          }}
          style={styles.frame}
        >
          <Animated.View style={[styles.content, moved]}>{children}</Animated.View>
        </View>
      </GestureDetector>
    </GestureHandlerRootView>
  )
}

const styles = StyleSheet.create({
  content: { alignItems: 'center', height: '100%', justifyContent: 'center', width: '100%' },
  fill: { flex: 1 },
  frame: { flex: 1, overflow: 'hidden' },
})
