import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useReducedMotion } from './accessibility'
import { tapFeedback } from './feedback'
import { ACTIVE_OFFSET, isSwipe } from './swipeMaths'
import { nativeDir, webDir, webLtr } from './theme'

/** How much of the finger's way the pages follow beyond the first and the last one. */
const EDGE_RESISTANCE = 0.25
const SETTLE = { damping: 24, stiffness: 240, mass: 0.7 }
const MIN_HEIGHT = 120

export interface PagerPage {
  key: string
  content: ReactNode
}

export interface SwipePagerProps {
  pages: readonly PagerPage[]
  index: number
  onIndexChange(index: number): void
  rtl?: boolean
  /** Half the distance between two pages. */
  gap?: number
  /** Where the pager stands, from its left end: for tabs that move with it. */
  position?: SharedValue<number>
}

export function SwipePager({
  pages,
  index,
  onIndexChange,
  rtl = false,
  gap = 0,
  position: given,
}: SwipePagerProps) {
  const still = useReducedMotion()
  const [width, setWidth] = useState(0)
  const [heights, setHeights] = useState<Record<string, number>>({})
  const last = Math.max(0, pages.length - 1)
  const placeOf = (page: number) => (rtl ? last - page : page) // and back again
  const place = placeOf(index)

  const own = useSharedValue(place)
  const position = given ?? own
  const step = useSharedValue(0)
  const lastPlace = useSharedValue(last)
  const noMotion = useSharedValue(still)
  const start = useSharedValue(0)
  const touchedX = useSharedValue(0)
  useEffect(() => {
    step.value = width + 2 * gap
    lastPlace.value = last
    noMotion.value = still
  }, [width, gap, last, still, step, lastPlace, noMotion])
  useEffect(() => {
    if (Math.abs(position.value - place) < 0.001) return
    position.value = still ? place : withSpring(place, SETTLE)
  }, [place, still, position])

  const asked = useRef(index) // the answer to one swipe may still be on its way when the next one ends
  useEffect(() => {
    asked.current = index
  }, [index])
  const settledOn = (settled: number) => {
    const page = placeOf(settled)
    if (page === asked.current) return
    asked.current = page
    tapFeedback()
    startTransition(() => onIndexChange(page)) // drawing a long list must not hold up the settling pages
  }
  const pan = usePanGesture({
    // @ts-expect-error: only the detector is said to take it, and loses it. A browser would leave no touch for scrolling
    touchAction: 'pan-y',
    activeOffsetX: [-ACTIVE_OFFSET, ACTIVE_OFFSET],
    failOffsetY: [-ACTIVE_OFFSET, ACTIVE_OFFSET], // the page itself scrolls
    onBegin: event => {
      'worklet'
      touchedX.value = event.absoluteX // the gesture's own translation begins later, when it is sure
    },
    onActivate: () => {
      'worklet'
      start.value = Math.round(position.value)
    },
    onUpdate: event => {
      'worklet'
      const to = start.value - (event.absoluteX - touchedX.value) / Math.max(step.value, 1)
      const end = lastPlace.value
      if (to < 0) position.value = to * EDGE_RESISTANCE
      else if (to > end) position.value = end + (to - end) * EDGE_RESISTANCE
      else position.value = to
    },
    onDeactivate: event => {
      'worklet'
      const size = Math.max(step.value, 1)
      const travel = event.absoluteX - touchedX.value
      const steps = isSwipe(travel, event.velocityX, size) ? (travel < 0 ? 1 : -1) : 0
      const target = Math.min(Math.max(start.value + steps, 0), lastPlace.value)
      position.value = noMotion.value
        ? target
        : withSpring(target, { ...SETTLE, velocity: -event.velocityX / size })
      scheduleOnRN(settledOn, target)
    },
  })
  const shift = useAnimatedStyle(() => ({ transform: [{ translateX: -position.value * step.value }] }))

  const shown = rtl ? [...pages].reverse() : pages
  const onView = pages[Math.min(Math.max(index, 0), last)]
  const height = onView && heights[onView.key]
  const pageDirection = rtl ? 'rtl' : 'ltr'
  return (
    <GestureDetector gesture={pan}>
      <View
        {...webLtr}
        style={[
          styles.frame,
          nativeDir('ltr'),
          height !== undefined && { height: Math.max(height, MIN_HEIGHT) },
        ]}
        onLayout={event => {
          const { width: measured } = event.nativeEvent.layout
          step.value = measured + 2 * gap // before the pages are drawn, or they begin in the wrong place
          setWidth(measured)
        }}
      >
        {width > 0 ? (
          // as wide as its pages: a phone finds no touch outside the view that holds what is touched
          <Animated.View
            style={[styles.row, { gap: 2 * gap, width: pages.length * width + last * 2 * gap }, shift]}
          >
            {shown.map(page => {
              const hidden = page !== onView
              return (
                <View
                  key={page.key}
                  {...{ inert: hidden }} // in a browser the focus would go there
                  aria-hidden={hidden}
                  importantForAccessibility={hidden ? 'no-hide-descendants' : 'auto'}
                  {...webDir(pageDirection)}
                  style={[{ width }, nativeDir(pageDirection)]}
                  onLayout={event => {
                    const { height: measured } = event.nativeEvent.layout
                    setHeights(known =>
                      known[page.key] === measured ? known : { ...known, [page.key]: measured },
                    )
                  }}
                >
                  {page.content}
                </View>
              )
            })}
          </Animated.View>
        ) : null}
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  frame: { minHeight: MIN_HEIGHT },
  row: { alignItems: 'flex-start', flexDirection: 'row' },
})
