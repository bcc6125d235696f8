import { usePathname, useRouter } from 'expo-router'
import { useEffect, useMemo, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { createHostStack } from '../../services/hostStack'
import { messageDuration, useAccessibility } from '../../ui/accessibility'
import { FloatingCard } from '../../ui/FloatingCard'
import { Glyph } from '../../ui/Glyph'
import { inAppDirection } from '../../ui/isolated'
import { useWindowShown } from '../../ui/Modal'
import { openRoute } from '../../ui/openRoute'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useIsReadable } from '../../ui/useIsReadable'
import { hrefToString } from '../hrefToString'
import { setLiveModal } from '../realtime/liveModal'
import { type AppBanner, subscribeInAppBanners } from './banners'
import { routeForNotification } from './taps'

const SHOWN_MS = 5000
const APPEAR_MS = 220
const LEAVE_MS = 180
const RISE = 24

const hosts = createHostStack()

/** Where a press leads; null: nowhere. */
const routeOf = ({ href, roomId }: AppBanner) =>
  href ?? routeForNotification({ type: 'chat:message', room_id: roomId })

const textOf = ({ title, body }: AppBanner) => `${title}: ${body}`

/** Shows the newest banner for a few seconds, above every screen. A window that covers them all has its own. */
export function InAppBanner() {
  const { reduceMotion, screenReader } = useAccessibility().effective
  const router = useRouter()
  const path = usePathname()
  const [banner, setBanner] = useState<AppBanner | null>(null)
  const opacity = useSharedValue(0)
  const isReadable = useIsReadable()
  const latest = useRef({ reduceMotion, screenReader, path, isReadable })
  useEffect(() => {
    latest.current = { reduceMotion, screenReader, path, isReadable }
  })

  const shown = useMemo(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let target = ''
    const remove = () => {
      clearTimeout(timer)
      target = ''
      opacity.value = 0
      setBanner(null)
    }
    const fade = (to: 0 | 1, duration: number) => {
      opacity.value = latest.current.reduceMotion ? to : withTiming(to, { duration })
    }
    const leave = () => {
      fade(0, LEAVE_MS)
      timer = setTimeout(remove, LEAVE_MS)
    }
    return {
      remove,
      show(next: AppBanner) {
        if (next.toldOn === latest.current.path) return
        clearTimeout(timer)
        const route = routeOf(next)
        target = route ? hrefToString(route) : ''
        setBanner(next)
        if (latest.current.isReadable) announce(textOf(next)) // what a locked app hides isn't said either
        fade(1, APPEAR_MS)
        timer = setTimeout(leave, messageDuration(SHOWN_MS, latest.current.screenReader))
      },
      /** Who has come to where it leads needs it no more, and it would cover the way back. */
      arrive(path: string) {
        if (path === target && path !== '/') remove()
      },
    }
  }, [opacity])

  const isOnScreen = useWindowShown()
  useEffect(() => {
    if (!isOnScreen) return
    const host = hosts.register()
    const unsubscribe = subscribeInAppBanners(banner => {
      if (hosts.isTop(host.id)) shown.show(banner)
    })
    return () => {
      host.unregister()
      unsubscribe()
      shown.remove()
    }
  }, [shown, isOnScreen])

  useEffect(() => shown.arrive(path), [shown, path])

  const entry = useAnimatedStyle(() => ({
    opacity: opacity.value,
    transform: [{ translateY: RISE * (opacity.value - 1) }],
  }))
  if (!banner) return null
  const open = () => {
    shown.remove()
    const route = routeOf(banner)
    if (!route) return
    setLiveModal(null)
    openRoute(router, route)
  }
  return <BannerCard banner={banner} entry={entry} onOpen={open} onDismiss={shown.remove} />
}

interface BannerCardProps {
  banner: AppBanner
  entry: object
  onOpen(): void
  onDismiss(): void
}

function BannerCard({ banner, entry, onOpen, onDismiss }: BannerCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { id, roomId, title, body, href } = banner
  return (
    <FloatingCard
      news={roomId || id}
      closeLabel={t('notifications.banner.dismiss')}
      onClose={onDismiss}
      style={[styles.card, entry]}
    >
      <Pressable
        role="button"
        aria-label={textOf(banner)}
        accessibilityHint={href ? undefined : t('notifications.banner.openHint')}
        onPress={onOpen}
        style={styles.main}
      >
        <Glyph name="chatbubble-ellipses" size={22} color={palette.primary} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.title}>
            {inAppDirection(title)}
          </Text>
          <Text numberOfLines={2} style={styles.body}>
            {body}
          </Text>
        </View>
      </Pressable>
    </FloatingCard>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.muted, fontSize: 14 },
    card: { width: '100%' },
    main: {
      alignItems: 'center',
      flex: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      paddingStart: spacing.md,
      paddingVertical: spacing.sm,
    },
    texts: { flex: 1 },
    title: { color: palette.text, fontSize: 15, fontWeight: '700' },
  })
