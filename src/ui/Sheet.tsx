import { type ReactNode, useEffect, useState } from 'react'
import {
  ScrollView,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../i18n/i18n'
import { useReducedMotion } from './accessibility'
import { ErrorPopupHost } from './ErrorPopupHost'
import { Beside, Modal } from './Modal'
import { useIsLow, useSides } from './sides'
import { HeadingLevel, Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'
import { Shield, useSeen } from './useSeen'

const RISE_MS = 250
/** With less room than that, above the keyboard of a phone on its side, a footer would leave none for the content. */
const FOOTER_ROOM = 300

export interface WindowProps {
  visible: boolean
  /** On Back and on a press beside it; absent: it can't be dismissed. */
  onClose?(): void
  /** On Back alone, where a press beside the window does nothing. */
  onBack?(): void
  title?: string
  /** For screen readers, where the content has a heading of its own. */
  label?: string
  /** What a press beside the window does, for screen readers; "Back" unless told otherwise. */
  closeLabel?: string
  /** Stays in view below what scrolls, where there is room for both. */
  footer?: ReactNode
  /** It comes by itself: whoever presses at that moment means what was there before. */
  unasked?: boolean
  /** Names what is shown, in a window whose content changes altogether: the next one begins at its top. */
  page?: string
  children?: ReactNode
}

/** A window at the bottom of the screen, as high as its content and scrolling when that is too much. */
export function BottomSheet(props: WindowProps) {
  return <Window {...props} place="bottom" />
}

/** A window in the middle of the screen, for a question. */
export function Dialog(props: WindowProps) {
  return <Window {...props} place="centre" />
}

function Window({
  visible,
  onClose,
  onBack = onClose,
  title,
  label = title,
  closeLabel,
  footer,
  unasked = false,
  page,
  children,
  place,
}: WindowProps & { place: 'bottom' | 'centre' }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  const shown = visible && (page ?? true)
  const seen = useSeen(shown)
  const isUnseen = unasked && seen !== shown
  const atBottom = place === 'bottom'
  const below = atBottom ? insets.bottom : 0
  const { start, end } = useSides()
  const [isLow, setLow] = useState(useWindowDimensions().height < FOOTER_ROOM)
  const hasFooter = footer && !isLow
  // in a low window the content needs the height more
  const [above, aroundFooter] = useIsLow() ? [spacing.sm, spacing.sm] : [spacing.lg, spacing.md]
  return (
    <Modal
      visible={visible}
      aria-label={label}
      transparent
      statusBarTranslucent
      animationType={still ? 'none' : 'fade'}
      onRequestClose={() => {
        if (!isUnseen) onBack?.()
      }}
    >
      <View
        onLayout={({ nativeEvent }) => setLow(nativeEvent.layout.height < FOOTER_ROOM)}
        style={[
          styles.behind,
          atBottom ? styles.atBottom : styles.inMiddle,
          {
            paddingBottom: atBottom ? 0 : insets.bottom + spacing.sm, // a sheet goes on below the system's buttons
            paddingEnd: end,
            paddingStart: start,
            paddingTop: insets.top + above,
          },
        ]}
      >
        <Rising
          from={atBottom && !still ? 1 : 0}
          style={[styles.window, atBottom ? styles.sheet : styles.dialog]}
        >
          <ScrollView
            key={page}
            persistentScrollbar // or nobody would look for the buttons below what a low window shows
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={[styles.content, { paddingBottom: spacing.lg + (hasFooter ? 0 : below) }]}
          >
            {title ? (
              <Text role="heading" aria-level="1" style={styles.title}>
                {title}
              </Text>
            ) : null}
            <HeadingLevel value={title ? '2' : '1'}>{children}</HeadingLevel>
            {hasFooter ? null : footer}
          </ScrollView>
          {hasFooter ? (
            <View style={[styles.footer, { paddingBottom: aroundFooter + below, paddingTop: aroundFooter }]}>
              {footer}
            </View>
          ) : null}
          {isUnseen ? <Shield /> : null}
        </Rising>
        <Beside label={closeLabel ?? t('common.back')} onPress={onClose} />
      </View>
      {visible ? <ErrorPopupHost /> : null}
    </Modal>
  )
}

/** The window alone moves: the dark behind it fades in where it is. */
function Rising({
  from,
  style,
  children,
}: {
  /** How much of its height it starts below its place. */
  from: number
  style: StyleProp<ViewStyle>
  children: ReactNode
}) {
  const below = useSharedValue(from)
  useEffect(() => {
    below.value = withTiming(0, { duration: RISE_MS, easing: Easing.out(Easing.cubic) })
  }, [below])
  const rise = useAnimatedStyle(() => ({ transform: [{ translateY: `${below.value * 100}%` }] }))
  return <Animated.View style={[style, rise]}>{children}</Animated.View>
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    atBottom: { justifyContent: 'flex-end' },
    behind: { backgroundColor: 'rgba(0,0,0,0.55)', flex: 1 },
    content: { gap: spacing.md, paddingHorizontal: spacing.lg, paddingTop: spacing.lg },
    dialog: { alignSelf: 'center', borderRadius: 20, maxWidth: 460, width: '88%' },
    footer: {
      borderColor: palette.border,
      borderTopWidth: 1,
      gap: spacing.sm,
      paddingHorizontal: spacing.md,
    },
    inMiddle: { justifyContent: 'center' },
    sheet: {
      alignSelf: 'center',
      borderTopEndRadius: 24,
      borderTopStartRadius: 24,
      maxWidth: 640,
      width: '100%',
    },
    title: { alignSelf: 'flex-start', color: palette.text, fontSize: 20, fontWeight: '700' },
    window: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderWidth: 1,
      flexShrink: 1,
      overflow: 'hidden',
      zIndex: 1, // above what closes it
    },
  })
