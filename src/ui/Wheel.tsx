import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useReducedMotion } from './accessibility'
import { fittingSize } from './fittingSize'
import { useOff } from './sentForm'
import { Text } from './Text'
import { type Palette, useThemedStyles } from './theme'
import { WHEEL_ROW, wheelRow } from './wheelRow'

/** How long after the last movement a wheel has come to rest, where nothing says so. */
const REST_MS = 180
const BAND_INSET = 6
/** As the rows lie: the next one is below. */
const KEY_STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 }
/** A double tap takes what stands there, as a tap on its row does. */
const ACTION_STEPS: Record<string, number> = { increment: 1, decrement: -1, activate: 0 }

export interface WheelProps {
  /** Read aloud. */
  label: string
  values: readonly number[]
  /** Null, or none of the values: nothing is chosen yet. */
  selected: number | null
  format(value: number): string
  /** Each time that it comes to rest, also where it stood before. */
  onPick(value: number): void
  /** Scrolls to a value that the app chose; else it jumps there. */
  glides?: boolean
  /** Of the chosen value; else that of the text. */
  color?: string
  style?: StyleProp<ViewStyle>
}

/** A column of values that snaps to one of them. */
export function Wheel({ label, values, selected, format, onPick, glides = false, color, style }: WheelProps) {
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const { disabled, isPale } = useOff()
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null)
  const chosen = selected === null ? -1 : values.indexOf(selected)
  const [start] = useState({ x: 0, y: Math.max(0, chosen) * WHEEL_ROW })
  const [width, setWidth] = useState(0)
  /** Where the app has put it; null: there are no rows yet. */
  const target = useRef<number | null>(null)
  const isHeld = useRef(false)
  /** Runs while it moves. */
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(
    () => () => {
      clearTimeout(rest.current)
      target.current = null // a browser tells of the last movement when the wheel is gone
    },
    [],
  )

  const scrollTo = (row: number, animated: boolean) => {
    target.current = row * WHEEL_ROW
    scroller.current?.scrollTo({ y: target.current, animated: animated && !still })
  }
  /** Also when another wheel has made the list shorter; but who is turning this one goes on. */
  const showSelected = () => {
    const isPlaced = target.current !== null
    if (isPlaced && chosen < 0) return
    const row = Math.max(0, chosen)
    if (target.current !== row * WHEEL_ROW && rest.current === undefined) scrollTo(row, glides && isPlaced)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for another value, not for another function
  useEffect(() => {
    if (target.current !== null) showSelected()
  }, [chosen])

  const pick = (row: number) => {
    clearTimeout(rest.current)
    rest.current = undefined
    if (disabled) return scrollTo(Math.max(0, chosen), true)
    scrollTo(row, true)
    const value = values[row]
    if (value !== undefined) onPick(value)
  }
  const settle = (offset: number) => pick(wheelRow(offset, values.length))
  const step = (by: number) => pick(chosen < 0 ? 0 : Math.min(Math.max(chosen + by, 0), values.length - 1))

  const texts = values.map(format)
  const fits = fittingSize(texts.join(' '), 0.9 * (width - 2 * BAND_INSET)) // digits are wider than letters
  const idle = [styles.value, { fontSize: Math.min(styles.value.fontSize, fits) }]
  const bright = [
    styles.value,
    styles.selected,
    { fontSize: Math.min(styles.selected.fontSize, fits) },
    color !== undefined && { color },
  ]
  return (
    <View
      accessible
      tabIndex={0}
      role="slider"
      aria-label={label}
      aria-valuetext={selected === null ? '' : format(selected)}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }, { name: 'activate' }]}
      onAccessibilityAction={({ nativeEvent }) => step(ACTION_STEPS[nativeEvent.actionName] ?? 0)}
      onKeyDown={event => {
        const by = KEY_STEPS[event.nativeEvent.key]
        if (by === undefined) return
        event.preventDefault() // else the screen scrolls as well
        step(by)
      }}
      style={[style, isPale && styles.pale]}
    >
      <View style={styles.band} />
      <View
        aria-hidden
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={styles.window}
      >
        <ScrollView
          ref={scroller}
          tabIndex={-1}
          nestedScrollEnabled
          scrollEnabled={!disabled}
          showsVerticalScrollIndicator={false}
          snapToInterval={WHEEL_ROW}
          decelerationRate="fast"
          contentOffset={start}
          contentContainerStyle={styles.rows}
          scrollEventThrottle={16}
          onContentSizeChange={(_, height) => {
            if (height > 0) return showSelected()
            clearTimeout(rest.current) // out of sight, a browser neither scrolls it nor lets it come to rest
            rest.current = undefined
            target.current = null
          }}
          onScrollBeginDrag={() => {
            isHeld.current = true
          }}
          onScrollEndDrag={({ nativeEvent }) => {
            isHeld.current = false
            if (!nativeEvent.velocity?.y) settle(nativeEvent.contentOffset.y)
          }}
          onMomentumScrollEnd={({ nativeEvent }) => settle(nativeEvent.contentOffset.y)}
          onScroll={({ nativeEvent }) => {
            if (target.current === null) return
            // a mouse wheel neither drags nor has momentum
            const { y } = nativeEvent.contentOffset
            clearTimeout(rest.current)
            rest.current = undefined
            if (nativeEvent.layoutMeasurement.height === 0) return // out of sight, a browser puts it to its top
            rest.current = setTimeout(() => {
              rest.current = undefined
              if (!isHeld.current && Math.abs(y - target.current!) > 1) settle(y)
            }, REST_MS)
          }}
        >
          {values.map((value, row) => (
            <Pressable key={value} tabIndex={-1} onPress={() => pick(row)} style={styles.row}>
              <Text numberOfLines={1} ellipsizeMode="clip" style={row === chosen ? bright : idle}>
                {texts[row]}
              </Text>
            </Pressable>
          ))}
        </ScrollView>
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    band: {
      backgroundColor: palette.accentSoft,
      borderRadius: 10,
      height: WHEEL_ROW,
      insetInline: BAND_INSET,
      position: 'absolute',
      top: WHEEL_ROW,
    },
    pale: { opacity: 0.6 },
    row: { alignItems: 'center', height: WHEEL_ROW, justifyContent: 'center' },
    rows: { paddingVertical: WHEEL_ROW },
    selected: { color: palette.text, fontSize: 17, fontWeight: '700' },
    value: {
      color: palette.muted,
      fontSize: 15,
      fontVariant: ['tabular-nums'],
      textAlign: 'center',
      userSelect: 'none', // a mouse that marks them would turn the wheel
    },
    window: { height: 3 * WHEEL_ROW },
  })
