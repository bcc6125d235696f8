import { useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useTranslation } from '../i18n/i18n'
import { announce } from '../platform/accessibility'
import { messageDuration, useAccessibility, useReducedMotion } from './accessibility'
import { FloatingCard } from './FloatingCard'
import { Glyph, type IconName } from './Glyph'
import { useWindowShown } from './Modal'
import {
  dismissPopup,
  isTopPopupHost,
  type PopupMessage,
  passOnPopup,
  readPopup,
  registerPopupHost,
  repeatPopup,
  subscribePopups,
} from './popups'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'
import { useIsReadable } from './useIsReadable'

const SHOWN_MS = 5000
const ENTRY = { ms: 200, from: -24 }

const LOOKS: Record<PopupMessage['tone'], { icon: IconName; color: keyof Palette; border: keyof Palette }> = {
  error: { icon: 'alert-circle', color: 'danger', border: 'danger' },
  success: { icon: 'checkmark-circle', color: 'success', border: 'success' },
  info: { icon: 'information-circle', color: 'primary', border: 'glassBorder' },
}

/** Draws the popups while it is the newest host: a window that covers the others has one of its own. */
export function ErrorPopupHost() {
  const [popup, setPopup] = useState<PopupMessage | null>(null)
  const isShown = useWindowShown()
  const lastId = useRef<number>(undefined)
  useEffect(() => {
    if (!isShown) return
    const isBack = lastId.current !== undefined
    const host = registerPopupHost(lastId.current)
    lastId.current = host.id
    const stop = subscribePopups(next => setPopup(isTopPopupHost(host.id) ? next : null))
    // what was told on the way back to this window is still to be read
    if (isBack) repeatPopup()
    else passOnPopup()
    return () => {
      const hadPopup = isTopPopupHost(host.id)
      host.unregister()
      if (hadPopup) passOnPopup()
      stop() // not before: it takes the popup away here
    }
  }, [isShown])

  return popup ? <Popup popup={popup} /> : null
}

/** Its time begins when the user can read it. */
function useReading(popup: PopupMessage): void {
  const { screenReader } = useAccessibility().effective
  const isReadable = useIsReadable()
  const standing = useRef<string>(undefined)
  useEffect(() => {
    const hasCome = standing.current !== popup.message
    standing.current = popup.message
    if (!isReadable) return passOnPopup() // one that has been read doesn't wait for the user's return
    announce(popup.message, hasCome)
    return readPopup(popup, messageDuration(SHOWN_MS, screenReader))
  }, [popup, isReadable, screenReader])
}

/** With its animation, which the start of the app can do without. */
function Popup({ popup }: { popup: PopupMessage }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  useReading(popup)
  const { icon, color, border } = LOOKS[popup.tone]
  const { id, actionLabel, onAction } = popup
  const still = useReducedMotion()
  const shown = useSharedValue(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each message comes in anew
  useEffect(() => {
    shown.value = still ? 1 : 0
    if (!still) shown.value = withTiming(1, { duration: ENTRY.ms })
  }, [id, still, shown])
  const entry: object = useAnimatedStyle(() => ({
    opacity: shown.value,
    transform: [{ translateY: ENTRY.from * (1 - shown.value) }],
  }))
  return (
    <FloatingCard
      role="alert"
      news={id}
      closeLabel={t('errorPopup.close')}
      onClose={dismissPopup}
      style={[styles.card, { borderColor: palette[border] }, entry]}
    >
      <Glyph name={icon} size={22} color={palette[color]} />
      <View style={styles.middle}>
        <Text style={styles.message}>{popup.message}</Text>
        {actionLabel && onAction ? (
          <Pressable
            role="button"
            aria-label={actionLabel}
            hitSlop={8}
            style={styles.action}
            onPress={() => {
              dismissPopup()
              onAction()
            }}
          >
            <Text style={styles.actionText}>{actionLabel}</Text>
          </Pressable>
        ) : null}
      </View>
    </FloatingCard>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    action: { justifyContent: 'center', minHeight: 44, minWidth: 28 },
    actionText: { color: palette.primary, fontSize: 14, fontWeight: '700' },
    card: { gap: spacing.sm, maxWidth: 560, paddingStart: spacing.md, width: '100%' },
    message: {
      color: palette.text,
      flexBasis: 140, // with less than that the action stands below
      flexGrow: 1,
      flexShrink: 1,
      fontSize: 14,
      fontWeight: '600',
      paddingVertical: spacing.sm,
    },
    middle: { alignItems: 'center', columnGap: spacing.sm, flex: 1, flexDirection: 'row', flexWrap: 'wrap' },
  })
