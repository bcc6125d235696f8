import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { useReducedMotion } from '../ui/accessibility'
import { nativeDir, type Palette, useThemedStyles, webLtr } from '../ui/theme'
import { SLIDER_STEP_M } from './ranges'
import { barFraction, continuousValue, steppedValue } from './sliderMaths'

/** Of what answers to a finger; the knob stands in its middle. */
export const SLIDER_HEIGHT = 44
const KNOB = 26
const TRACK = 6
/** How far a finger may go and still tap. */
const TAP_SLACK = 8
const SPRING = { damping: 28, stiffness: 339, mass: 1 }

export interface RangeSliderProps {
  /** Read aloud. */
  label: string
  valueText: string
  topM: number
  value: number
  /** Follows the finger. */
  onChange(metres: number): void
  /** The finger has let go. */
  onChangeEnd?(metres: number): void
  stepM?: number
}

export function RangeSlider({
  label,
  valueText,
  topM,
  value,
  onChange,
  onChangeEnd,
  stepM = SLIDER_STEP_M,
}: RangeSliderProps) {
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const mirrored = isRTLLanguage(currentLanguage())

  const place = (metres: number) => {
    'worklet'
    const fraction = barFraction(metres, topM)
    return mirrored ? 1 - fraction : fraction
  }
  const width = useSharedValue(0)
  const knob = useSharedValue(place(value)) // from the left, of the width: it is drawn before that is known
  const isHeld = useSharedValue(false)
  const last = useSharedValue(value)
  const glideTo = (metres: number) => {
    'worklet'
    knob.value = still ? place(metres) : withSpring(place(metres), SPRING)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for other values, not for other functions
  useEffect(() => {
    if (isHeld.value) return
    last.value = value
    glideTo(value)
  }, [value, topM, mirrored])

  const follow = (touchedX: number) => {
    'worklet'
    if (width.value <= 0 || topM <= 0) return
    knob.value = Math.min(Math.max((touchedX - KNOB / 2) / width.value, 0), 1)
    const metres = continuousValue(mirrored ? 1 - knob.value : knob.value, topM, stepM)
    if (metres === last.value) return
    last.value = metres
    scheduleOnRN(onChange, metres)
  }
  const release = (metres: number) => onChangeEnd?.(metres)
  // a finger that goes up or down wants to scroll the page, and not to hide what it comes to
  const pan = usePanGesture({
    // @ts-expect-error: only the detector is said to take it, and loses it. A browser would scroll sideways, too
    touchAction: 'pan-y',
    activeOffsetX: [-TAP_SLACK, TAP_SLACK],
    failOffsetY: [-TAP_SLACK, TAP_SLACK],
    onActivate: event => {
      'worklet'
      isHeld.value = true
      follow(event.x)
    },
    onUpdate: event => {
      'worklet'
      follow(event.x)
    },
    onFinalize: () => {
      'worklet'
      if (!isHeld.value) return
      isHeld.value = false
      glideTo(last.value)
      scheduleOnRN(release, last.value)
    },
  })

  const touched = useRef({ pageX: 0, pageY: 0 })
  const choose = (metres: number) => {
    if (metres === value) return
    onChange(metres)
    onChangeEnd?.(metres)
  }
  const step = (by: 1 | -1) => choose(steppedValue(value, by, topM, stepM))
  const keys: Record<string, 1 | -1> = {
    ArrowUp: 1,
    ArrowDown: -1,
    [mirrored ? 'ArrowLeft' : 'ArrowRight']: 1,
    [mirrored ? 'ArrowRight' : 'ArrowLeft']: -1,
  }
  const knobStyle = useAnimatedStyle(() => ({ left: `${knob.value * 100}%` }))
  const fillStyle = useAnimatedStyle(() => {
    const reach = `${knob.value * 100}%` as const
    return mirrored ? { left: reach } : { width: reach }
  })
  return (
    <GestureDetector gesture={pan}>
      <View
        {...webLtr}
        accessible
        tabIndex={0}
        role="slider"
        aria-label={label}
        aria-valuemin={stepM}
        aria-valuemax={topM}
        aria-valuenow={value}
        aria-valuetext={valueText}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName === 'increment' ? 1 : -1)}
        onKeyDown={event => {
          const by = keys[event.nativeEvent.key]
          if (!by) return
          event.preventDefault() // else the screen scrolls as well
          step(by)
        }}
        onLayout={({ nativeEvent }) => {
          width.value = nativeEvent.layout.width - KNOB
        }}
        // a tap; as a gesture it would on a phone be the one that stops the gliding page, too
        onStartShouldSetResponder={() => true}
        onResponderGrant={({ nativeEvent }) => {
          touched.current = nativeEvent
        }}
        onResponderRelease={({ nativeEvent }) => {
          const { pageX, pageY, locationX } = nativeEvent
          const [dx, dy] = [pageX - touched.current.pageX, pageY - touched.current.pageY]
          // a page that is at its end, or held by its map, doesn't take a finger that would scroll it
          if (Math.max(Math.abs(dx), Math.abs(dy)) > TAP_SLACK) return
          const fraction = (locationX - KNOB / 2) / width.value
          choose(continuousValue(mirrored ? 1 - fraction : fraction, topM, stepM))
        }}
        style={[styles.slider, nativeDir('ltr')]}
      >
        <View style={styles.bar}>
          <View style={styles.track} />
          <Animated.View style={[styles.fill, mirrored ? styles.fromRight : styles.fromLeft, fillStyle]} />
          <Animated.View style={[styles.knob, knobStyle]} />
        </View>
      </View>
    </GestureDetector>
  )
}

const makeStyles = (palette: Palette) => {
  const line = { borderRadius: TRACK / 2, height: TRACK, position: 'absolute' } as const
  return StyleSheet.create({
    bar: { flex: 1, justifyContent: 'center', marginHorizontal: KNOB / 2, pointerEvents: 'none' },
    fill: { ...line, backgroundColor: palette.primary },
    fromLeft: { left: 0 },
    fromRight: { right: 0 },
    knob: {
      backgroundColor: palette.primary,
      borderColor: palette.surface,
      borderRadius: KNOB / 2,
      borderWidth: 3,
      boxShadow: '0 2px 6px rgba(0,0,0,0.35)',
      height: KNOB,
      marginLeft: -KNOB / 2,
      position: 'absolute',
      width: KNOB,
    },
    slider: { height: SLIDER_HEIGHT, marginHorizontal: -KNOB / 2 }, // at an end, too, all of the knob can be taken
    track: { ...line, backgroundColor: palette.border, left: 0, right: 0 },
  })
}
