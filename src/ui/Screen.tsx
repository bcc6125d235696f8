import { HeaderHeightContext, HeaderShownContext } from 'expo-router/react-navigation'
import { type ComponentRef, type ReactNode, useContext, useEffect, useRef } from 'react'
import { RefreshControl, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { KeyboardAvoider } from '../platform/keyboard'
import { CLIPPED } from '../platform/page'
import { fittingSize } from './fittingSize'
import { useSides } from './sides'
import { HeadingLevel, Text } from './Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from './theme'

export interface ScreenProps {
  title?: string
  subtitle?: string
  scroll?: boolean
  refreshing?: boolean
  onRefresh?(): void
  /** Names what a scrolling screen shows: something else begins at the top. */
  place?: string
  children?: ReactNode
}

/** The frame of a screen: clear of notches and bars, its content in one column. */
export function Screen({
  title,
  subtitle,
  scroll,
  refreshing = false,
  onRefresh,
  place,
  children,
}: ScreenProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { width } = useWindowDimensions()
  const insets = useSafeAreaInsets()
  const underHeader = useContext(HeaderShownContext)
  const headerHeight = useContext(HeaderHeightContext)
  const level = useContext(HeadingLevel)
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null)
  const shownPlace = useRef(place)
  useEffect(() => {
    if (shownPlace.current === place) return // it opens at its top
    shownPlace.current = place
    scroller.current?.scrollTo({ y: 0, animated: false })
  }, [place])
  const { start, end } = useSides()
  const frame = [
    styles.frame,
    {
      paddingBottom: insets.bottom,
      paddingStart: start,
      paddingEnd: end,
      paddingTop: underHeader ? 0 : insets.top,
    },
  ]
  const titleSize = Math.min(
    styles.title.fontSize,
    fittingSize(title ?? '', width - start - end - 2 * spacing.md),
  )
  const content = (
    <>
      {title ? (
        <Text
          role="heading"
          aria-level={underHeader ? level : '1'}
          style={[styles.title, { fontSize: titleSize }]}
        >
          {title}
        </Text>
      ) : null}
      {subtitle ? <Text style={styles.subtitle}>{subtitle}</Text> : null}
      {title ? <HeadingLevel value="2">{children}</HeadingLevel> : children}
    </>
  )

  if (!scroll) {
    return (
      <View style={frame}>
        <View style={[styles.column, styles.fill]}>{content}</View>
      </View>
    )
  }
  return (
    <View style={frame}>
      <KeyboardAvoider offset={underHeader ? headerHeight : 0} style={styles.fill}>
        <ScrollView
          ref={scroller}
          contentContainerStyle={[styles.column, styles.scrolled]}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          refreshControl={
            onRefresh ? (
              <RefreshControl
                refreshing={refreshing}
                onRefresh={onRefresh}
                colors={[palette.primary]}
                progressBackgroundColor={palette.surface}
              />
            ) : undefined
          }
        >
          {content}
        </ScrollView>
      </KeyboardAvoider>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    // clipped: pages that wait beside the screen would have a browser draw it anew whenever they move
    column: {
      ...CLIPPED,
      alignSelf: 'center',
      gap: spacing.md,
      maxWidth: 640, // lines that are longer can't be read well, and a button is no beam
      paddingHorizontal: spacing.md,
      paddingTop: spacing.lg,
      width: '100%',
    },
    fill: { flex: 1 },
    frame: { backgroundColor: palette.background, flex: 1 },
    scrolled: { flexGrow: 1, paddingBottom: spacing.xl },
    subtitle: { color: palette.muted, fontSize: 16, textAlign: textStart },
    title: {
      alignSelf: 'flex-start', // at the same end in all letters
      color: palette.text,
      fontSize: 26,
      fontWeight: '700',
      textAlign: textStart,
    },
  })
