import { Pressable, StyleSheet, View, type ViewProps } from 'react-native'
import Animated from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Glyph } from './Glyph'
import { useSides } from './sides'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'
import { Shield, useSeen } from './useSeen'

export interface FloatingCardProps extends ViewProps {
  /** How far from the status bar. */
  below?: number
  /** Names what it tells, where the next news takes the place of the last. */
  news?: string | number
  closeLabel: string
  onClose(): void
}

/**
 * News that lies above the screen, where it can be closed. Presses beside it reach what is below. Whoever shows it
 * announces it: as a live region it would be read twice, or on a phone not at all where it is a button.
 */
export function FloatingCard({
  below = spacing.sm,
  news = '',
  closeLabel,
  onClose,
  style,
  children,
  ...view
}: FloatingCardProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { top } = useSafeAreaInsets()
  const { start, end } = useSides()
  // whoever presses just as it comes means what lies below, or what it told before
  const seen = useSeen(news)
  return (
    <View
      style={[
        styles.layer,
        { paddingEnd: end + spacing.md, paddingStart: start + spacing.md, paddingTop: top + below },
      ]}
    >
      <Animated.View {...view} style={[styles.card, seen === undefined && styles.untouchable, style]}>
        {children}
        <Pressable role="button" aria-label={closeLabel} hitSlop={10} onPress={onClose} style={styles.close}>
          <Glyph name="close" size={18} color={palette.muted} />
        </Pressable>
        {seen === news ? null : <Shield />}
      </Animated.View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.glassBorder,
      borderRadius: 16,
      borderWidth: 1,
      boxShadow: '0 6px 16px rgba(0,0,0,0.35)',
      flexDirection: 'row',
      maxWidth: 520,
    },
    close: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
    layer: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      pointerEvents: 'box-none',
      zIndex: 900,
    },
    untouchable: { pointerEvents: 'none' },
  })
