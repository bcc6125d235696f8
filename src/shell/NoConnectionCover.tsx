import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useTranslation } from '../i18n/i18n'
import { probeNow } from '../services/reachability'
import { LAB_ENABLED } from '../services/serverOverride'
import { useAnnounce, useReducedMotion } from '../ui/accessibility'
import { Button } from '../ui/Button'
import { FullNotice } from '../ui/FullNotice'
import { Modal } from '../ui/Modal'
import { spacing, usePalette } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'

const RISE = { ms: 320, points: 8, apartMs: 180 }

export function NoConnectionCover({ visible }: { visible: boolean }) {
  const { t } = useTranslation()
  const palette = usePalette()
  const router = useRouter()
  const announce = useAnnounce()
  const title = t('noConnection.title')
  useEffect(() => {
    if (visible) announce(title)
  }, [visible, title, announce])
  const retry = useGuarded(async () => {
    await probeNow()
  })

  return (
    <Modal visible={visible} animationType="fade" statusBarTranslucent onRequestClose={() => undefined}>
      <FullNotice
        role="alert"
        aria-modal
        aria-live="assertive"
        title={title}
        body={t('noConnection.body')}
        picture={
          <>
            <Image aria-hidden source={require('../../assets/icon.png')} style={styles.icon} />
            <View style={styles.dots}>
              <Dot place={0} color={palette.primary} />
              <Dot place={1} color={palette.accent} />
              <Dot place={2} color={palette.primary} />
            </View>
          </>
        }
      >
        <Button
          label={t(retry.busy ? 'noConnection.checking' : 'common.retry')}
          disabled={retry.busy}
          onPress={retry.run}
        />
        {LAB_ENABLED ? (
          <Button
            variant="secondary"
            label={t('noConnection.lab')}
            onPress={() => router.push('/settings/lab')}
          />
        ) : null}
      </FullNotice>
    </Modal>
  )
}

function Dot({ place, color }: { place: number; color: string }) {
  const still = useReducedMotion()
  const height = useSharedValue(0)
  useEffect(() => {
    if (still) return
    const up = withTiming(1, { duration: RISE.ms, easing: Easing.out(Easing.quad) })
    const down = withTiming(0, { duration: RISE.ms, easing: Easing.in(Easing.quad) })
    height.value = withDelay(place * RISE.apartMs, withRepeat(withSequence(up, down), -1))
    return () => {
      cancelAnimation(height)
      height.value = 0
    }
  }, [still, place, height])
  const bounce = useAnimatedStyle(() => ({
    opacity: still ? 1 : 0.35 + 0.65 * height.value,
    transform: [{ translateY: -RISE.points * height.value }],
  }))
  return (
    <Animated.View style={[{ backgroundColor: color, borderRadius: 5, height: 10, width: 10 }, bounce]} />
  )
}

const styles = StyleSheet.create({
  dots: { flexDirection: 'row', gap: spacing.sm, paddingVertical: spacing.sm },
  icon: { borderRadius: 20, height: 88, width: 88 },
})
