import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { useTranslation } from '../i18n/i18n'
import { isRightToLeft } from '../platform/direction'
import { useAnnounce, useReducedMotion } from '../ui/accessibility'
import { tapFeedback } from '../ui/feedback'
import { GlowIcon } from '../ui/GlowIcon'
import { Glyph } from '../ui/Glyph'
import { Beside, Modal } from '../ui/Modal'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { FRIEND_SORTS, type FriendSort } from './friendOrder'

const WIDTH = 180
const GAP = 6
const EDGE = 8
const OPEN_MS = 170
const CLOSE_MS = 130

export interface FriendSortDropdownProps {
  value: FriendSort
  onChange(sort: FriendSort): void
}

export function FriendSortDropdown({ value, onChange }: FriendSortDropdownProps) {
  const { t } = useTranslation()
  const window = useWindowDimensions().width
  const trigger = useRef<ComponentRef<typeof View>>(null)
  const [place, setPlace] = useState<{ top: number; left: number } | null>(null)

  const open = () => {
    tapFeedback()
    trigger.current?.measureInWindow((x, y, width, height) => {
      const left = isRightToLeft() ? x : x + width - WIDTH
      setPlace({ top: y + height + GAP, left: Math.min(Math.max(left, EDGE), window - WIDTH - EDGE) })
    })
  }
  return (
    <>
      <View ref={trigger} collapsable={false}>
        <Pressable
          role="button"
          aria-label={`${t('friendsList.sortLabel')}: ${t(`friendsList.sort_${value}`)}`}
          aria-expanded={place !== null}
          onPress={open}
        >
          <GlowIcon name="swap-vertical" variant={place ? 'filled' : 'ring'} />
        </Pressable>
      </View>
      {place ? (
        <Orders place={place} value={value} onChange={onChange} onGone={() => setPlace(null)} />
      ) : null}
    </>
  )
}

interface OrdersProps extends FriendSortDropdownProps {
  place: { top: number; left: number }
  onGone(): void
}

function Orders({ place, value, onChange, onGone }: OrdersProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const announce = useAnnounce()
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  const shown = useSharedValue(0)
  useEffect(() => {
    shown.value = withTiming(1, { duration: still ? 0 : OPEN_MS, easing: Easing.out(Easing.cubic) })
  }, [shown, still])
  const look = useAnimatedStyle(() => ({
    opacity: shown.value,
    transform: [{ translateY: -8 * (1 - shown.value) }, { scale: 0.96 + 0.04 * shown.value }],
  }))
  const close = () => {
    shown.value = withTiming(
      0,
      { duration: still ? 0 : CLOSE_MS, easing: Easing.in(Easing.quad) },
      finished => {
        'worklet'
        if (finished) scheduleOnRN(onGone)
      },
    )
  }
  const choose = (sort: FriendSort) => {
    tapFeedback()
    if (sort !== value) {
      onChange(sort)
      announce(t('a11y.sortedBy', { order: t(`friendsList.sort_${sort}`) }))
    }
    close()
  }
  return (
    <Modal
      visible
      aria-label={t('friendsList.sortLabel')}
      transparent
      ownDirection
      animationType="none"
      onRequestClose={close}
    >
      <Beside label={t('friendsMenu.close')} onPress={close} />
      <View style={[styles.column, { left: place.left, paddingBottom: insets.bottom + EDGE }]}>
        <View style={{ flexShrink: 1, height: place.top }} />
        <Animated.View role="menu" style={[styles.list, look]}>
          {FRIEND_SORTS.map((sort, index) => (
            <Pressable
              key={sort}
              role="radio"
              aria-checked={sort === value}
              onPress={() => choose(sort)}
              style={({ pressed }) => [styles.item, index > 0 && styles.next, pressed && styles.pressed]}
            >
              <Text style={styles.text}>{t(`friendsList.sort_${sort}`)}</Text>
              <View style={sort !== value && styles.hidden}>
                <Glyph name="checkmark" size={18} color={palette.primary} />
              </View>
            </Pressable>
          ))}
        </Animated.View>
      </View>
    </Modal>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hidden: { opacity: 0 },
    item: {
      alignItems: 'center',
      flexDirection: 'row',
      justifyContent: 'space-between',
      minHeight: 48,
      paddingHorizontal: spacing.md,
    },
    /** The room above the list gives way where there is too little below. */
    column: { bottom: 0, pointerEvents: 'box-none', position: 'absolute', top: 0, width: WIDTH },
    list: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 14,
      borderWidth: 1,
    },
    next: { borderColor: palette.border, borderTopWidth: StyleSheet.hairlineWidth },
    pressed: { opacity: 0.6 },
    text: { color: palette.text, fontSize: 15 },
  })
