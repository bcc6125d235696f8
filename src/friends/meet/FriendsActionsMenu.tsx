import { useEffect, useRef } from 'react'
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { useReducedMotion } from '../../ui/accessibility'
import { actionFeedback, tapFeedback } from '../../ui/feedback'
import { fittingSize } from '../../ui/fittingSize'
import { GlowIcon } from '../../ui/GlowIcon'
import { Gradient } from '../../ui/Gradient'
import { Beside, Modal } from '../../ui/Modal'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles, withAlpha } from '../../ui/theme'
import { useUntilLeft } from '../../ui/useUntilLeft'
import { ActionIcon } from './ActionIcon'
import { type FriendsMenuAction, openConnectPanel } from './connectPanel'

const CARDS: { action: FriendsMenuAction; accent: string }[] = [
  { action: 'nearby', accent: '#FF4D8D' },
  { action: 'qr', accent: '#22D3EE' },
  { action: 'bump', accent: '#A855F7' },
  { action: 'contacts', accent: '#22C55E' },
]
const RISE = { damping: 16, stiffness: 180, mass: 0.9 }
const FADE_MS = 170
/** A card gives under the finger whether or not other things move. */
const PRESS = { damping: 14, stiffness: 320, mass: 1, reduceMotion: ReduceMotion.Never }

const MAX_WIDTH = 440
/** Of the window, without what lies beside and within the cards. */
const labelWidth = (window: number) => 0.48 * (Math.min(window - 16, MAX_WIDTH) - 34) - 20

/** Opens the ways to find new friends, through `connectPanel`. */
export function FriendsActionsMenu() {
  const { t } = useTranslation()
  const [isOpen, setIsOpen] = useUntilLeft(false)
  return (
    <>
      <Pressable
        role="button"
        aria-label={t('friendsMenu.open')}
        aria-expanded={isOpen}
        hitSlop={12}
        onPress={() => {
          tapFeedback()
          setIsOpen(true)
        }}
        style={({ pressed }) => pressed && { opacity: 0.6 }}
      >
        <GlowIcon name="apps" size="sm" variant="filled" />
      </Pressable>
      {isOpen ? <FriendsActions onGone={() => setIsOpen(false)} /> : null}
    </>
  )
}

export function FriendsActions({ onGone }: { onGone(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  const { width, fontScale } = useWindowDimensions()
  const labels = CARDS.map(({ action }) => t(`friendsMenu.${action}`))
  const fontSize = Math.min(
    styles.label.fontSize,
    fittingSize(labels.join(' '), labelWidth(width) / fontScale),
  )
  const isClosing = useRef(false)
  const shown = useSharedValue(still ? 1 : 0)
  useEffect(() => {
    shown.value = still ? 1 : withSpring(1, RISE)
  }, [shown, still])
  const dim = useAnimatedStyle(() => ({ opacity: shown.value }))
  const rise = useAnimatedStyle(() => ({
    opacity: shown.value,
    transform: [{ translateY: 60 * (1 - shown.value) }, { scale: 0.92 + 0.08 * shown.value }],
  }))

  const close = (action?: FriendsMenuAction) => {
    if (isClosing.current) return
    isClosing.current = true
    const duration = still ? 0 : FADE_MS
    shown.value = withTiming(0, { duration, easing: Easing.in(Easing.quad) })
    setTimeout(() => {
      onGone()
      if (action) setTimeout(() => openConnectPanel(action)) // once this window has gone
    }, duration)
  }
  return (
    <Modal
      visible
      aria-label={t('friendsMenu.addSection')}
      transparent
      statusBarTranslucent
      animationType="none"
      onRequestClose={() => close()}
    >
      <Animated.View style={[styles.backdrop, dim]}>
        <Beside label={t('friendsMenu.close')} onPress={() => close()} />
      </Animated.View>
      <View style={[styles.screen, { paddingBottom: insets.bottom + spacing.sm, paddingTop: insets.top }]}>
        <Animated.View style={[styles.panel, rise]}>
          <ScrollView contentContainerStyle={styles.content}>
            <View style={styles.grabber} />
            <Text role="heading" aria-level="1" style={styles.title}>
              {t('friendsMenu.addSection')}
            </Text>
            <View style={styles.cards}>
              {CARDS.map(({ action, accent }, card) => (
                <ActionCard
                  key={action}
                  action={action}
                  accent={accent}
                  label={labels[card]!}
                  fontSize={fontSize}
                  active={!still}
                  onRun={() => close(action)}
                />
              ))}
            </View>
          </ScrollView>
        </Animated.View>
      </View>
    </Modal>
  )
}

interface ActionCardProps {
  action: FriendsMenuAction
  accent: string
  label: string
  fontSize: number
  active: boolean
  onRun(): void
}

function ActionCard({ action, accent, label, fontSize, active, onRun }: ActionCardProps) {
  const styles = useThemedStyles(makeStyles)
  const { background } = usePalette()
  const scale = useSharedValue(1)
  const give = useAnimatedStyle(() => ({ transform: [{ scale: scale.value }] }))
  return (
    <Animated.View style={[styles.card, give]}>
      <Pressable
        role="button"
        aria-label={label}
        onPressIn={() => {
          tapFeedback()
          scale.value = withSpring(0.93, PRESS)
        }}
        onPressOut={() => {
          scale.value = withSpring(1, PRESS)
        }}
        onPress={() => {
          actionFeedback()
          onRun()
        }}
        style={[styles.frame, { borderColor: accent, boxShadow: `0 4px 12px ${withAlpha(accent, 0.3)}` }]}
      >
        <Gradient colors={[withAlpha(accent, 0.22), background]} style={styles.fill}>
          <ActionIcon action={action} accent={accent} active={active} />
          <Text numberOfLines={2} style={[styles.label, { fontSize }]}>
            {label}
          </Text>
        </Gradient>
      </Pressable>
    </Animated.View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.66)' },
    card: { aspectRatio: 1, width: '48%' },
    cards: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: spacing.md },
    content: { gap: spacing.md, padding: spacing.md },
    fill: {
      alignItems: 'center',
      borderRadius: 18,
      flex: 1,
      gap: spacing.xs,
      justifyContent: 'center',
      overflow: 'hidden',
      padding: spacing.sm,
    },
    frame: { borderRadius: 20, borderWidth: 2, flex: 1 },
    grabber: {
      alignSelf: 'center',
      backgroundColor: palette.border,
      borderRadius: 2,
      height: 4,
      width: 40,
    },
    label: { color: palette.text, fontSize: 16, fontWeight: '700', textAlign: 'center' },
    panel: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 24,
      borderWidth: 1,
      flexShrink: 1,
      maxWidth: MAX_WIDTH,
      overflow: 'hidden',
      width: '100%',
    },
    screen: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      justifyContent: 'flex-end',
      paddingHorizontal: spacing.sm,
      pointerEvents: 'box-none',
    },
    title: { color: palette.text, fontSize: 20, fontWeight: '700' },
  })
