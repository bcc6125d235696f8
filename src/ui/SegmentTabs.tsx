import { useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { useReducedMotion } from './accessibility'
import { tapFeedback } from './feedback'
import { fittingSize } from './fittingSize'
import { Glyph, type IconName } from './Glyph'
import { Gradient } from './Gradient'
import { lineWidth } from './lineWidth'
import { Text } from './Text'
import {
  nativeDir,
  type Palette,
  spacing,
  usePalette,
  useThemedStyles,
  webDir,
  webLtr,
  withAlpha,
} from './theme'

const SPRING = { damping: 20, stiffness: 260, mass: 0.7 }
const PADDING = 4
const BORDER = 1
/** Of the column that most bars stand in. */
const MAX_WIDTH = 640
/** Beside a label. */
const SIDE = 2
/** The height of a line, for a text of size 1. */
const LINE = 19 / 15
/** How much smaller the labels may get to stay on one line each. */
const ONE_LINE = 0.8

export interface SegmentTab {
  key: string
  label: string
  icon: IconName
  count?: number
}

export interface SegmentTabsProps {
  tabs: readonly SegmentTab[]
  selected: string
  onSelect(key: string): void
  rtl?: boolean
  /** Where a pager stands, so that the pill follows the finger; without it the pill springs by itself. */
  position?: SharedValue<number>
}

export function SegmentTabs({ tabs, selected, onSelect, rtl = false, position }: SegmentTabsProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const still = useReducedMotion()
  const [barWidth, setBarWidth] = useState(0)
  const shown = rtl ? [...tabs].reverse() : tabs
  const place = Math.max(
    0,
    shown.findIndex(tab => tab.key === selected),
  )
  const widthIn = (bar: number) => (bar > 0 && shown.length > 0 ? (bar - 2 * PADDING) / shown.length : 0)
  const tabWidth = widthIn(barWidth)

  const width = useSharedValue(0)
  const offset = useSharedValue(0)
  const lastPlace = useRef<number | null>(null)
  useEffect(() => {
    width.value = tabWidth
    if (position || tabWidth === 0) return
    const moved = lastPlace.current !== null && lastPlace.current !== place
    lastPlace.current = place
    const target = place * tabWidth
    offset.value = moved && !still ? withSpring(target, SPRING) : target
  }, [position, place, tabWidth, still, width, offset])
  const pill = useAnimatedStyle(() => ({
    transform: [{ translateX: position ? position.value * width.value : offset.value }],
  }))

  const { width: screen } = useWindowDimensions()
  const guess = Math.min(screen, MAX_WIDTH) - 2 * (spacing.md + BORDER) // or the labels would wrap until it is measured
  const room = widthIn(barWidth || guess) - 2 * SIDE
  const onOneLine = room / Math.max(...tabs.map(tab => lineWidth(tab.label, 1)))
  const hasOneLine = onOneLine >= ONE_LINE * styles.label.fontSize
  const size = Math.min(
    styles.label.fontSize,
    hasOneLine ? onOneLine : fittingSize(tabs.map(tab => tab.label).join(' '), room),
  )
  const count = { fontSize: Math.min(styles.count.fontSize, size) }
  const label = { fontSize: size, lineHeight: Math.round(size * LINE) }
  return (
    <View
      role="tablist"
      {...webLtr}
      style={[styles.bar, nativeDir('ltr')]}
      onLayout={event => {
        const bar = event.nativeEvent.layout.width - 2 * BORDER
        width.value = widthIn(bar) // before the pill is drawn, or it begins in the wrong place
        if (lastPlace.current === null) offset.value = place * widthIn(bar)
        setBarWidth(bar)
      }}
    >
      {tabWidth > 0 ? (
        <Animated.View style={[styles.pill, { width: tabWidth }, pill]}>
          <Gradient colors={[palette.primary, palette.accent]} style={styles.pillFill} />
        </Animated.View>
      ) : null}
      {shown.map(tab => {
        const isSelected = tab.key === selected
        const color = isSelected ? palette.primaryText : palette.text
        return (
          <Pressable
            key={tab.key}
            role="tab"
            aria-selected={isSelected}
            aria-label={tab.count === undefined ? tab.label : `${tab.label} (${tab.count})`}
            onPress={() => {
              if (isSelected) return
              tapFeedback()
              onSelect(tab.key)
            }}
            {...webDir(rtl ? 'rtl' : 'ltr')}
            style={({ pressed }) => [
              styles.tab,
              !hasOneLine && styles.tall,
              nativeDir(rtl ? 'rtl' : 'ltr'),
              pressed && !isSelected && styles.pressed, // at once, while the caller draws another page
            ]}
          >
            <View style={styles.top}>
              <Glyph name={tab.icon} size={18} color={color} />
              {tab.count === undefined ? null : (
                <View style={[styles.badge, isSelected && styles.selectedBadge]}>
                  <Text style={[styles.count, count, isSelected && { color }]}>{tab.count}</Text>
                </View>
              )}
            </View>
            <Text
              numberOfLines={2}
              style={[styles.label, label, { color }, isSelected && styles.selectedLabel]}
            >
              {tab.label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderRadius: 999,
      justifyContent: 'center',
      minHeight: 20,
      minWidth: 20,
      paddingHorizontal: 5,
    },
    bar: {
      backgroundColor: palette.glass,
      borderColor: palette.glassBorder,
      borderRadius: 18,
      borderWidth: BORDER,
      flexDirection: 'row',
      padding: PADDING,
    },
    count: { color: palette.muted, fontSize: 12, fontWeight: '700' },
    label: { fontSize: 15, fontWeight: '600', textAlign: 'center' },
    pill: {
      borderRadius: 14,
      bottom: PADDING,
      boxShadow: `0 0 10px ${withAlpha(palette.glow, 0.5)}`,
      left: PADDING,
      position: 'absolute',
      top: PADDING,
    },
    pillFill: { borderRadius: 14, flex: 1 },
    pressed: { opacity: 0.6 },
    selectedBadge: {
      // away from the colour of its number
      backgroundColor: palette.scheme === 'light' ? 'rgba(0,0,0,0.18)' : 'rgba(255,255,255,0.18)',
    },
    selectedLabel: { fontWeight: '700' },
    tab: {
      alignItems: 'center',
      flex: 1,
      gap: 2,
      justifyContent: 'center',
      minHeight: 58,
      paddingHorizontal: SIDE,
      paddingVertical: 4,
    },
    tall: { justifyContent: 'flex-start' }, // the icons of all tabs at one height
    top: { alignItems: 'center', flexDirection: 'row', gap: 5 },
  })
