import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useReducedMotion } from '../ui/accessibility'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { wheelIndex } from './birthDate'

const ROW = 56
/** How long after the last movement a wheel has come to rest, where nothing says so. */
const REST_MS = 150
/** As the rows lie: the next one is below. */
const KEY_STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 }

export interface WheelProps {
  label: string
  values: readonly number[]
  selected: number
  format(value: number): string
  onPick(value: number): void
  /** It has been touched. */
  done: boolean
  wide?: boolean
}

/** A column of values that snaps to one of them. */
export function Wheel({ label, values, selected, format, onPick, done, wide = false }: WheelProps) {
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null)
  const index = Math.max(0, values.indexOf(selected))
  const [start] = useState({ x: 0, y: index * ROW })
  /** Where the app has put it; null: there are no rows yet. */
  const target = useRef<number | null>(null)
  const isHeld = useRef(false)
  /** Runs while it moves. */
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(rest.current), [])

  const scrollTo = (row: number, animated: boolean) => {
    target.current = row * ROW
    scroller.current?.scrollTo({ y: target.current, animated: animated && !still })
  }
  /** Also when another wheel has made the list shorter; but who is turning this one goes on. */
  const showSelected = () => {
    if (target.current !== index * ROW && rest.current === undefined) scrollTo(index, false)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for another value, not for another function
  useEffect(() => {
    if (target.current !== null) showSelected()
  }, [index])

  const pick = (row: number) => {
    clearTimeout(rest.current)
    rest.current = undefined
    scrollTo(row, true)
    const value = values[row]
    if (value !== undefined) onPick(value)
  }
  const settle = (offset: number) => pick(wheelIndex(offset, ROW, values.length))
  const step = (by: number) => pick(Math.min(Math.max(index + by, 0), values.length - 1))

  return (
    <View style={[styles.wheel, wide && styles.wide]}>
      <Text aria-hidden style={styles.label}>
        {label}
      </Text>
      <View
        accessible
        tabIndex={0}
        role="slider"
        aria-label={label}
        aria-valuetext={format(selected)}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName === 'increment' ? 1 : -1)}
        onKeyDown={event => {
          const by = KEY_STEPS[event.nativeEvent.key]
          if (by === undefined) return
          event.preventDefault() // else the screen scrolls as well
          step(by)
        }}
        style={[styles.frame, done && styles.done]}
      >
        <View style={styles.band} />
        <View aria-hidden style={styles.window}>
          <ScrollView
            ref={scroller}
            tabIndex={-1}
            nestedScrollEnabled
            showsVerticalScrollIndicator={false}
            snapToInterval={ROW}
            decelerationRate="fast"
            contentOffset={start}
            contentContainerStyle={styles.rows}
            scrollEventThrottle={16}
            onContentSizeChange={showSelected}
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
              rest.current = setTimeout(() => {
                rest.current = undefined
                if (!isHeld.current && Math.abs(y - target.current!) > 1) settle(y)
              }, REST_MS)
            }}
          >
            {values.map((value, row) => (
              <Pressable key={value} tabIndex={-1} onPress={() => pick(row)} style={styles.row}>
                <Text
                  numberOfLines={1}
                  ellipsizeMode="clip"
                  style={[styles.value, row === index && styles.selected]}
                >
                  {format(value)}
                </Text>
              </Pressable>
            ))}
          </ScrollView>
        </View>
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    band: {
      backgroundColor: palette.accentSoft,
      borderRadius: 10,
      height: ROW,
      insetInline: 6,
      position: 'absolute',
      top: ROW,
    },
    done: { borderColor: palette.primary },
    frame: { borderColor: palette.border, borderRadius: 14, borderWidth: 1.5 },
    label: { color: palette.muted, fontSize: 13, textAlign: 'center' },
    row: { alignItems: 'center', height: ROW, justifyContent: 'center' },
    rows: { paddingVertical: ROW },
    selected: { color: palette.text, fontSize: 17, fontWeight: '700' },
    value: { color: palette.muted, fontSize: 15, textAlign: 'center' },
    wheel: { flex: 1, gap: spacing.xs },
    wide: { flex: 1.4 },
    window: { height: 3 * ROW },
  })
