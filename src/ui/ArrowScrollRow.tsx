import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { currentLanguage, isRTLLanguage, useTranslation } from '../i18n/i18n'
import { isRightToLeft } from '../platform/direction'
import { useReducedMotion, useShowNavArrows } from './accessibility'
import { arrowState, edgeX, itemDirection, type ScrollMetrics, type Side, scrollTargetX } from './scrollMaths'
import { nativeDir, spacing, usePalette, webDir, webLtr } from './theme'

const FADED = 0.18

/** The direction inside an item of such a row, for its icon and its text. */
export function useItemDirection(): 'row' | 'row-reverse' {
  return itemDirection(isRTLLanguage(currentLanguage()), isRightToLeft())
}

export interface ArrowScrollRowProps {
  children: ReactNode
  contentContainerStyle?: StyleProp<ViewStyle>
  keyboardShouldPersistTaps?: 'always' | 'never' | 'handled'
  /** The padding of what the row stands in: it scrolls over it, to the edge. */
  inset?: number
}

/** A row that scrolls sideways, from the side where reading begins, with arrows for who can't swipe. */
export function ArrowScrollRow(props: ArrowScrollRowProps) {
  const showArrows = useShowNavArrows()
  return <Row key={String(showArrows)} showArrows={showArrows} {...props} /> // beside arrows it begins anew
}

function Row({
  showArrows,
  children,
  contentContainerStyle,
  keyboardShouldPersistTaps,
  inset = spacing.md,
}: ArrowScrollRowProps & { showArrows: boolean }) {
  const rtlLanguage = isRTLLanguage(currentLanguage())
  const layout = isRightToLeft() ? 'rtl' : 'ltr'
  const still = useReducedMotion()
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null)
  const metrics = useRef<ScrollMetrics>({ x: 0, contentWidth: 0, viewportWidth: 0 })
  const [arrows, setArrows] = useState({ left: false, right: false })

  const measured = (change: Partial<ScrollMetrics>) => {
    const now = { ...metrics.current, ...change }
    const grown = edgeX(now, 'right') - edgeX(metrics.current, 'right')
    if (rtlLanguage && Math.abs(grown) > 1) {
      // it begins on the right: what is read there stays, whatever comes or goes on the left (a point is rounding)
      now.x = metrics.current.x + grown
      const { x } = now
      requestAnimationFrame(() => scroller.current?.scrollTo({ x, animated: false }))
    }
    metrics.current = now
    const next = arrowState(now)
    setArrows(shown => (shown.left === next.left && shown.right === next.right ? shown : next))
  }
  const arrow = (side: Side) => (
    <Arrow
      side={side}
      enabled={arrows[side]}
      onPress={() =>
        scroller.current?.scrollTo({ x: scrollTargetX(metrics.current, side), animated: !still })
      }
    />
  )

  const over = showArrows ? 0 : inset
  const row = (
    // left to right, so that its offsets count from the left everywhere; what it holds runs with the layout
    <ScrollView
      ref={scroller}
      {...webLtr}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps={keyboardShouldPersistTaps}
      scrollEventThrottle={32}
      onScroll={({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) =>
        // with the sizes: it may tell of new ones before the two below do
        measured({
          x: contentOffset.x,
          contentWidth: contentSize.width,
          viewportWidth: layoutMeasurement.width,
        })
      }
      onLayout={event => measured({ viewportWidth: event.nativeEvent.layout.width })}
      onContentSizeChange={contentWidth => measured({ contentWidth })}
      style={[styles.scroller, nativeDir('ltr'), { marginHorizontal: -over }]}
      contentContainerStyle={[styles.content, { paddingHorizontal: over }]}
    >
      <View
        {...webDir(layout)}
        style={[
          styles.content,
          contentContainerStyle,
          nativeDir(layout),
          { flexDirection: useItemDirection() },
        ]}
      >
        {children}
      </View>
    </ScrollView>
  )
  if (!showArrows) return row
  // the layout turns this row around, so each arrow stays on the side that it points to
  const [first, last]: [Side, Side] = isRightToLeft() ? ['right', 'left'] : ['left', 'right']
  return (
    <View style={styles.row}>
      {arrow(first)}
      {row}
      {arrow(last)}
    </View>
  )
}

function Arrow({ side, enabled, onPress }: { side: Side; enabled: boolean; onPress(): void }) {
  const { t } = useTranslation()
  const palette = usePalette()
  const opacity = useSharedValue(FADED)
  useEffect(() => {
    opacity.value = withTiming(enabled ? 1 : FADED, { duration: 180 })
  }, [enabled, opacity])
  const fade = useAnimatedStyle(() => ({ opacity: opacity.value }))
  const back = side === 'left' ? 1 : -1 // away from where the arrow points
  return (
    <Animated.View style={fade}>
      <Pressable
        role="button"
        aria-label={t(`scrollRow.${side}`)}
        disabled={!enabled}
        hitSlop={8}
        onPress={onPress}
        style={({ pressed }) => [
          styles.arrow,
          { backgroundColor: palette.primary },
          pressed && styles.pressed,
        ]}
      >
        {[-1, 1].map(half => (
          <View
            key={half}
            style={[
              styles.bar,
              { backgroundColor: palette.primaryText },
              {
                transform: [
                  { translateX: back },
                  { translateY: half * 3 },
                  { rotate: `${half * back * 45}deg` },
                ],
              },
            ]}
          />
        ))}
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  arrow: { alignItems: 'center', borderRadius: 15, height: 30, justifyContent: 'center', width: 30 },
  bar: { borderRadius: 1.25, height: 2.5, position: 'absolute', width: 9 },
  content: { flexGrow: 1 },
  pressed: { opacity: 0.7 },
  row: { alignItems: 'center', flexDirection: 'row', gap: 4 },
  scroller: { flexGrow: 1, flexShrink: 1 },
})
