import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withSpring, withTiming } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { currentLanguage, isRTLLanguage, useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { useAccessibility, useReducedMotion } from '../../ui/accessibility'
import { tapFeedback } from '../../ui/feedback'
import { GlowIcon } from '../../ui/GlowIcon'
import type { IconName } from '../../ui/Glyph'
import { Beside, Modal } from '../../ui/Modal'
import { Text } from '../../ui/Text'
import { nativeDir, type Palette, spacing, useThemedStyles, webDir, webLtr } from '../../ui/theme'
import { usePressScale } from '../../ui/usePressScale'
import { useTwoTaps } from '../../ui/useTwoTap'
import { type Anchor, ENTRY, ENTRY_GAP, MARGIN, MENU_PADDING, menuPlace } from './menuPlace'

const PRESS = { damping: 14, stiffness: 420, mass: 0.5 }
const OPENING = { damping: 18, stiffness: 260, mass: 1 }
const FADE_MS = 120
const LONG_PRESS_MS = 350
const TIP_MS = 1500

export interface ActivityMenuAction {
  key: string
  icon: IconName
  /** Read aloud, and shown on a long press. */
  label: string
  /** Wants a second press. */
  destructive?: boolean
  /** What the second press will do, where the label doesn't say it all. */
  warning?: string
  onPress(): void
}

export interface ActivityActionsMenuProps {
  actions: readonly ActivityMenuAction[]
  accessibilityLabel: string
}

/** Three dots that open a column of icons. */
export function ActivityActionsMenu({ actions, accessibilityLabel }: ActivityActionsMenuProps) {
  const trigger = useRef<ComponentRef<typeof View>>(null)
  const [anchor, setAnchor] = useState<Anchor | null>(null)
  const { style, onPressIn, onPressOut } = usePressScale(0.86, PRESS)
  return (
    <>
      <Pressable
        ref={trigger}
        role="button"
        aria-label={accessibilityLabel}
        aria-expanded={anchor !== null}
        hitSlop={6}
        onPressIn={onPressIn}
        onPressOut={onPressOut}
        onPress={() => {
          tapFeedback()
          // the height from the top of the app's own view: the window may begin below the status bar, the menu doesn't;
          // the side as it is seen: in a browser the former leaves out how far the pages have moved
          trigger.current?.measure((_x, _y, width, height, _left, y) => {
            trigger.current?.measureInWindow(x => setAnchor({ x, y, width, height }))
          })
        }}
        style={styles.entry}
      >
        <Animated.View style={style}>
          <GlowIcon name="ellipsis-horizontal" />
        </Animated.View>
      </Pressable>
      {anchor ? (
        <Menu label={accessibilityLabel} anchor={anchor} actions={actions} onGone={() => setAnchor(null)} />
      ) : null}
    </>
  )
}

interface MenuProps {
  label: string
  anchor: Anchor
  actions: readonly ActivityMenuAction[]
  onGone(): void
}

function Menu({ label, anchor, actions, onGone }: MenuProps) {
  const { t } = useTranslation()
  const themed = useThemedStyles(makeStyles)
  const window = useWindowDimensions()
  const bars = useSafeAreaInsets()
  const { reduceMotion: still, textScale } = useAccessibility().effective
  const { asked, press, cancel } = useTwoTaps<string>()
  const [tipKey, setTipKey] = useState<string | null>(null)
  useEffect(() => {
    if (tipKey === null) return
    const timer = setTimeout(() => setTipKey(null), TIP_MS)
    return () => clearTimeout(timer)
  }, [tipKey])

  const shown = useSharedValue(still ? 1 : 0)
  useEffect(() => {
    if (!still) shown.value = withSpring(1, OPENING)
  }, [shown, still])
  const look = useAnimatedStyle(() => ({ transform: [{ scale: shown.value }] }))
  const opacity = useSharedValue(1)
  const fade = useAnimatedStyle(() => ({ opacity: opacity.value }))

  const isClosing = useRef(false)
  const close = () => {
    if (isClosing.current) return
    isClosing.current = true
    cancel()
    setTipKey(null)
    if (still) return onGone()
    opacity.value = withTiming(0, { duration: FADE_MS }, finished => {
      'worklet'
      if (finished) scheduleOnRN(onGone)
    })
  }
  const run = (action: ActivityMenuAction) => {
    if (isClosing.current) return
    close()
    action.onPress()
  }

  const place = menuPlace(anchor, window, bars, actions.length, textScale)
  const tipped = actions.find(({ key }) => key === (tipKey ?? asked))
  const isAsked = tipped !== undefined && tipped.key === asked
  const tip = isAsked
    ? [t('activitiesTab.menuTapAgain'), tipped.warning].filter(Boolean).join('\n')
    : tipped?.label
  const question = isAsked
    ? [t('activitiesTab.menuConfirm', { action: tipped.label }), tipped.warning].filter(Boolean).join('. ')
    : null
  useEffect(() => {
    if (question) announce(question) // the tip is for the eyes
  }, [question])
  return (
    <Modal
      visible
      aria-label={label}
      transparent
      ownDirection
      statusBarTranslucent
      animationType="none"
      onRequestClose={close}
    >
      {/* a phone that runs from right to left takes "left" for the other side, unless the view around it doesn't */}
      <Animated.View {...webLtr} style={[StyleSheet.absoluteFill, nativeDir('ltr'), fade]}>
        <Beside label={t('activitiesTab.menuClose')} onPress={close} />
        <Animated.View role="menu" style={[themed.menu, place.menu, look]}>
          {actions.map(action => (
            <Entry
              key={action.key}
              action={action}
              isArmed={action.key === asked}
              onPress={() => {
                tapFeedback()
                setTipKey(null)
                if (action.destructive) press(action.key, () => run(action))
                else run(action)
              }}
              onLongPress={() => {
                tapFeedback()
                setTipKey(action.key)
              }}
            />
          ))}
        </Animated.View>
        {tip ? <Tip key={tip} text={tip} place={place.tip} /> : null}
      </Animated.View>
    </Modal>
  )
}

interface TipProps {
  text: string
  place: ReturnType<typeof menuPlace>['tip']
}

function Tip({ text, place }: TipProps) {
  const themed = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const opacity = useSharedValue(still ? 1 : 0)
  useEffect(() => {
    opacity.value = withTiming(1, { duration: still ? 0 : FADE_MS })
  }, [opacity, still])
  const fade = useAnimatedStyle(() => ({ opacity: opacity.value }))
  const window = useWindowDimensions()
  const [height, setHeight] = useState(0)
  // a long warning in large letters would reach beyond the top of a small window
  const lowered = 'bottom' in place && { bottom: Math.min(place.bottom, window.height - height - MARGIN) }
  const direction = isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr'
  return (
    <Animated.View
      aria-hidden
      onLayout={({ nativeEvent: { layout } }) => setHeight(layout.height)}
      style={[themed.tip, place, lowered, fade]}
    >
      {/* not for the whole tip: its "left" would be the other side */}
      <View {...webDir(direction)} style={nativeDir(direction)}>
        <Text style={themed.tipText}>{text}</Text>
      </View>
    </Animated.View>
  )
}

interface EntryProps {
  action: ActivityMenuAction
  isArmed: boolean
  onPress(): void
  onLongPress(): void
}

function Entry({ action: { icon, label, destructive }, isArmed, onPress, onLongPress }: EntryProps) {
  const { t } = useTranslation()
  const still = useReducedMotion()
  return (
    <Pressable
      role="menuitem"
      aria-label={isArmed ? t('activitiesTab.menuConfirm', { action: label }) : label}
      accessibilityHint={destructive && !isArmed ? t('activitiesTab.menuDestructiveHint') : undefined}
      delayLongPress={LONG_PRESS_MS}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [styles.entry, pressed && !still && styles.pressed]}
    >
      <GlowIcon name={icon} tone={destructive ? 'danger' : 'brand'} variant={isArmed ? 'filled' : 'ring'} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  entry: { height: ENTRY, width: ENTRY },
  pressed: { opacity: 0.8, transform: [{ scale: 0.9 }] },
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    menu: {
      backgroundColor: palette.surface,
      borderRadius: 30,
      boxShadow: `inset 0 0 0 1px ${palette.border}, 0 8px 24px rgba(0,0,0,0.35)`,
      gap: ENTRY_GAP,
      padding: MENU_PADDING,
      position: 'absolute',
    },
    tip: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
      boxShadow: '0 4px 14px rgba(0,0,0,0.3)',
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
      pointerEvents: 'none',
      position: 'absolute',
    },
    tipText: { color: palette.text, fontSize: 14, fontWeight: '600' },
  })
