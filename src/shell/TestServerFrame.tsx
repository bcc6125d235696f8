import { type ReactNode, useContext, useEffect } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../i18n/i18n'
import {
  dismissTestingBanner,
  refreshAppConfigSoon,
  testingBannerText,
  useAppConfig,
  useTestingBanner,
} from '../services/appConfig'
import { Glyph } from '../ui/Glyph'
import { Text } from '../ui/Text'
import { spacing, useThemedStyles } from '../ui/theme'
import { useRealtime } from './realtime/realtime'

// The same in every theme: a test must never be taken for the real thing.
const AMBER = '#FFB21E'
const PURPLE = '#3B0764'
const STRIPES = 40

export const TEST_HEADER = { background: AMBER, tint: PURPLE }
export const TEST_BAR_TINT = { active: PURPLE, inactive: '#5B2196' }

/** The server tells when the account moves to another deployment, or everybody does. */
function useConfigChanges(enabled: boolean): void {
  const { socket } = useRealtime()
  useEffect(() => {
    if (!enabled || !socket) return
    const changed = (event?: { reason?: unknown }) =>
      refreshAppConfigSoon(event?.reason === 'pin' ? 'pin' : 'release')
    socket.on('app:config_changed', changed)
    return () => {
      socket.off('app:config_changed', changed)
    }
  }, [enabled, socket])
}

/** Says above everything that this is a test, until the user has read it. */
export function TestServerFrame({ signedIn, children }: { signedIn: boolean; children: ReactNode }) {
  const insets = useContext(SafeAreaInsetsContext)
  const shown = useTestingBanner(signedIn)
  useConfigChanges(signedIn)
  // one tree in both cases, or closing the banner would build all the screens anew
  return (
    <View style={styles.frame}>
      {shown ? <TestingBanner /> : null}
      <SafeAreaInsetsContext.Provider value={shown && insets ? { ...insets, top: 0 } : insets}>
        <View style={styles.frame}>{children}</View>
      </SafeAreaInsetsContext.Provider>
    </View>
  )
}

function TestingBanner() {
  const { t } = useTranslation()
  const scaled = useThemedStyles(makeTexts)
  const { top } = useSafeAreaInsets()
  const { title, body, server } = testingBannerText(useAppConfig())
  const pinned = title === 'testingBanner.pinTitle'
  return (
    <View role="alert" aria-live="assertive" style={[styles.banner, { paddingTop: top }]}>
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.stripes}>
        {Array.from({ length: STRIPES }, (_, n) => (
          <View key={n} style={[styles.stripe, n % 2 === 0 && styles.dark]} />
        ))}
      </View>
      <View style={styles.row}>
        <Glyph name={pinned ? 'pin' : 'construct'} size={22} color={PURPLE} />
        <View style={styles.texts}>
          <Text style={scaled.title}>{t(title)}</Text>
          <Text style={scaled.body}>{server === null ? t(body) : t(body, { server })}</Text>
        </View>
        <Pressable
          role="button"
          aria-label={t('testingBanner.dismiss')}
          onPress={dismissTestingBanner}
          style={styles.close}
        >
          <Glyph name="close" size={20} color={PURPLE} />
        </Pressable>
      </View>
    </View>
  )
}

export function TestBarBackground() {
  return <View style={styles.bar} />
}

/** Sits on the upper edge of the tab bar. */
export function TestBarTag({ bottom }: { bottom: number }) {
  const { t } = useTranslation()
  const scaled = useThemedStyles(makeTexts)
  return (
    <View style={[styles.tagLine, { bottom: bottom - 9 }]}>
      <View role="img" aria-label={t('testingBanner.barTagA11y')} accessible style={styles.tag}>
        <Glyph name="flask" size={11} color={AMBER} />
        <Text style={scaled.tag}>{t('testingBanner.barTag')}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  banner: { backgroundColor: AMBER, borderStartColor: PURPLE, borderStartWidth: 6 },
  bar: {
    ...StyleSheet.absoluteFill,
    backgroundColor: AMBER,
    borderColor: PURPLE,
    borderRadius: 24,
    borderWidth: 2,
    pointerEvents: 'none',
  },
  close: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
  dark: { backgroundColor: PURPLE },
  frame: { flex: 1 },
  row: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, paddingStart: spacing.md },
  stripe: { flex: 1, transform: [{ skewX: '-45deg' }] },
  stripes: { flexDirection: 'row', height: 8, overflow: 'hidden' },
  tag: {
    alignItems: 'center',
    backgroundColor: PURPLE,
    borderRadius: 10,
    flexDirection: 'row',
    gap: spacing.xs,
    paddingHorizontal: spacing.sm,
    paddingVertical: 2,
  },
  tagLine: { alignItems: 'center', end: 0, pointerEvents: 'none', position: 'absolute', start: 0 },
  texts: { flex: 1, gap: 2, paddingVertical: spacing.sm },
})

const makeTexts = () =>
  StyleSheet.create({
    body: { color: PURPLE, fontSize: 13 },
    tag: { color: AMBER, fontSize: 11, fontWeight: '700' },
    title: { color: PURPLE, fontSize: 15, fontWeight: '700' },
  })
