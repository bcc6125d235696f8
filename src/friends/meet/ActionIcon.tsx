import { type ComponentType, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { Glyph } from '../../ui/Glyph'
import { usePalette } from '../../ui/theme'
import type { FriendsMenuAction } from './connectPanel'
import { ScanIcon } from './ScanIcon'

interface IconProps {
  accent: string
  /** It moves; else it stands still where it is. */
  active: boolean
}

export function ActionIcon({ action, ...icon }: IconProps & { action: FriendsMenuAction }) {
  const Icon = ICONS[action]
  return (
    <View aria-hidden style={styles.stage}>
      <Icon {...icon} />
    </View>
  )
}

/** Runs from 0 to 1 and, unless told otherwise, back again. */
function useLoop(active: boolean, duration: number, returns = true): SharedValue<number> {
  const place = useSharedValue(0)
  useEffect(() => {
    if (!active) return
    place.value = 0
    place.value = withRepeat(withTiming(1, { duration, easing: Easing.inOut(Easing.sin) }), -1, returns)
    return () => cancelAnimation(place)
  }, [active, duration, returns, place])
  return place
}

function Handshake({ accent, active }: IconProps) {
  const wiggle = useLoop(active, 260)
  const radar = useLoop(active, 1400, false)
  const turn = useAnimatedStyle(() => ({ transform: [{ rotate: `${24 * wiggle.value - 12}deg` }] }))
  return (
    <>
      <Ring accent={accent} radar={radar} ahead={0} />
      <Ring accent={accent} radar={radar} ahead={0.5} />
      <Animated.View style={turn}>
        <Glyph mci="handshake" size={46} color={accent} />
      </Animated.View>
    </>
  )
}

function Ring({ accent, radar, ahead }: { accent: string; radar: SharedValue<number>; ahead: number }) {
  const wave = useAnimatedStyle(() => {
    const place = (radar.value + ahead) % 1
    return { opacity: 0.7 * (1 - place), transform: [{ scale: 0.55 + 0.8 * place }] }
  })
  return <Animated.View style={[styles.ring, { borderColor: accent }, wave]} />
}

function Scanner({ accent, active }: IconProps) {
  const scan = useLoop(active, 1100)
  const move = useAnimatedStyle(() => ({ transform: [{ translateY: 32 * scan.value - 16 }] }))
  const light = { backgroundColor: accent, boxShadow: `0 0 8px ${accent}` }
  return (
    <View style={styles.scanner}>
      <ScanIcon size={44} />
      <Animated.View style={[styles.line, light, move]} />
    </View>
  )
}

function Sparkles({ accent, active }: IconProps) {
  const pulse = useLoop(active, 900)
  const glow = useAnimatedStyle(() => ({
    opacity: 0.12 + 0.3 * pulse.value,
    transform: [{ scale: 0.85 + 0.3 * pulse.value }],
  }))
  const dance = useAnimatedStyle(() => ({
    transform: [{ scale: 0.92 + 0.16 * pulse.value }, { rotate: `${12 * pulse.value - 6}deg` }],
  }))
  return (
    <>
      <Animated.View style={[styles.disc, { backgroundColor: accent }, glow]} />
      <Animated.View style={dance}>
        <Glyph
          name="sparkles"
          size={46}
          color={accent}
          style={{ textShadowColor: accent, textShadowRadius: 12 }}
        />
      </Animated.View>
    </>
  )
}

function ContactCard({ accent, active }: IconProps) {
  const { background } = usePalette()
  const pulse = useLoop(active, 900)
  const bob = useAnimatedStyle(() => ({ transform: [{ translateY: 2 - 5 * pulse.value }] }))
  return (
    <>
      <Glyph mci="card-account-phone-outline" size={44} color={accent} />
      <Animated.View style={[styles.badge, { backgroundColor: accent, borderColor: background }, bob]}>
        <Glyph name="checkmark" size={13} color={background} />
      </Animated.View>
    </>
  )
}

const ICONS: Record<FriendsMenuAction, ComponentType<IconProps>> = {
  nearby: Handshake,
  qr: Scanner,
  bump: Sparkles,
  contacts: ContactCard,
}

const STAGE = 72
const styles = StyleSheet.create({
  badge: {
    alignItems: 'center',
    borderRadius: 12,
    borderWidth: 2,
    bottom: 6,
    end: 6,
    height: 24,
    justifyContent: 'center',
    position: 'absolute',
    width: 24,
  },
  disc: { borderRadius: 35, height: 70, position: 'absolute', width: 70 },
  line: { borderRadius: 2, height: 3, left: 2, position: 'absolute', right: 2 },
  ring: { borderRadius: STAGE / 2, borderWidth: 2, height: STAGE, position: 'absolute', width: STAGE },
  scanner: { alignItems: 'center', height: 48, justifyContent: 'center', width: 48 },
  stage: { alignItems: 'center', height: STAGE, justifyContent: 'center', width: STAGE },
})
