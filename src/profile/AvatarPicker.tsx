import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  type WithSpringConfig,
  withDelay,
  withSpring,
} from 'react-native-reanimated'
import { useTranslation } from '../i18n/i18n'
import { Avatar } from '../ui/Avatar'
import { useReducedMotion } from '../ui/accessibility'
import { tapFeedback } from '../ui/feedback'
import { GlowIcon } from '../ui/GlowIcon'
import type { IconName } from '../ui/Glyph'
import { IconButton } from '../ui/IconButton'
import { showError } from '../ui/popups'
import { useOff } from '../ui/sentForm'
import { type Palette, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { usePressScale } from '../ui/usePressScale'
import { useRuns } from '../ui/useRuns'
import { type AvatarSource, deletePreparedAvatar, type PreparedAvatar, pickAvatarImage } from './avatarImage'
import { orbitPlace } from './orbit'

const STAGE_HEIGHT = 152
const AVATAR_SIZE = 104
const ORBIT_BUTTON = 44
const BADGE = 42
const BADGE_REACH = 4

const TURN: WithSpringConfig = { stiffness: 520, damping: 19, mass: 1 }
const PRESS = { stiffness: 230, damping: 10, mass: 1 }
const FLY_OUT: WithSpringConfig = { stiffness: 592, damping: 16, mass: 1 }
const FLY_BACK: WithSpringConfig = { stiffness: 592, damping: 25, mass: 1 }
const OUT_DELAY_MS = 55
const BACK_DELAY_MS = 30

export interface AvatarPickerProps {
  /** A local file or an address of the server's. */
  uri?: string | null
  name: string
  /** The photo is being uploaded or removed. */
  busy?: boolean
  /** The image is the holder's from then on, its file too. */
  onPick(image: PreparedAvatar): void
  onRemove?(): void
}

interface OrbitAction {
  icon: IconName
  label: string
  isDanger?: boolean
  run(): void
}

/** The photo of a profile. Pressing it fans out what can be done with it. */
export function AvatarPicker({ uri, name, busy = false, onPick, onRemove }: AvatarPickerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [menuOpen, setMenuOpen] = useState(false)
  const deniedSource = useRef<AvatarSource | null>(null)
  const begin = useRuns()
  const { disabled: isLocked } = useOff(busy)
  const isOpen = menuOpen && !isLocked

  const choose = useGuarded(async (source: AvatarSource) => {
    const isHere = begin()
    try {
      const result = await pickAvatarImage(source)
      if (result.status === 'picked') {
        if (isHere()) onPick(result.image)
        else deletePreparedAvatar(result.image)
      }
      // said once: who refuses again knows why nothing happens
      if (result.status === 'denied' && deniedSource.current !== source) {
        showError(t(source === 'camera' ? 'avatar.cameraDenied' : 'avatar.permissionDenied'))
      }
      deniedSource.current = result.status === 'denied' ? source : null
    } catch {
      showError(t('avatar.prepareFailed'))
    }
  })

  const label = t(uri ? 'avatar.change' : 'avatar.choose')
  const actions: OrbitAction[] = [
    { icon: 'images-outline', label, run: () => void choose.run('library') },
    { icon: 'camera-outline', label: t('avatar.takePhoto'), run: () => void choose.run('camera') },
  ]
  if (uri && onRemove) {
    actions.push({ icon: 'trash-outline', label: t('avatar.remove'), isDanger: true, run: onRemove })
  }
  const toggle = () => {
    tapFeedback()
    setMenuOpen(!menuOpen)
  }
  return (
    <View style={styles.stage}>
      <Pressable
        role="button"
        aria-label={label}
        aria-expanded={isOpen}
        aria-disabled={isLocked}
        disabled={isLocked}
        onPress={toggle}
        style={styles.avatar}
      >
        <Avatar uri={uri} name={name} size={AVATAR_SIZE} />
        {busy ? (
          <View style={styles.cover}>
            <ActivityIndicator color="white" aria-label={t('common.loading')} />
          </View>
        ) : null}
      </Pressable>
      {/* the same button once more, which a phone need not read twice */}
      <View importantForAccessibility="no-hide-descendants" style={styles.badgePlace}>
        <PhotoBadge open={isOpen} disabled={isLocked} onPress={toggle} label={label} />
      </View>
      {actions.map((action, i) => (
        <OrbitButton
          key={action.icon}
          action={action}
          index={i}
          count={actions.length}
          open={isOpen}
          onPress={() => {
            setMenuOpen(false)
            action.run()
          }}
        />
      ))}
    </View>
  )
}

interface PhotoBadgeProps {
  open: boolean
  disabled: boolean
  onPress(): void
  label: string
}

function PhotoBadge({ open, disabled, onPress, label }: PhotoBadgeProps) {
  const styles = useThemedStyles(makeStyles)
  const press = usePressScale(0.88, PRESS)
  const turn = useProgress(open, TURN)
  const turned = useAnimatedStyle(() => ({ transform: [{ rotate: `${135 * turn.value}deg` }] }))
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={open}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={6}
      onPressIn={press.onPressIn}
      onPressOut={press.onPressOut}
      onPress={onPress}
    >
      <Animated.View style={[styles.badge, press.style]}>
        <Animated.View style={turned}>
          <GlowIcon name={open ? 'add' : 'camera-outline'} size="sm" variant="filled" />
        </Animated.View>
      </Animated.View>
    </Pressable>
  )
}

interface OrbitButtonProps {
  action: OrbitAction
  index: number
  count: number
  open: boolean
  onPress(): void
}

function OrbitButton({ action, index, count, open, onPress }: OrbitButtonProps) {
  const styles = useThemedStyles(makeStyles)
  const { x, y } = orbitPlace(index, count)
  // the first one out is the last one back
  const delay = open ? index * OUT_DELAY_MS : (count - 1 - index) * BACK_DELAY_MS
  const progress = useProgress(open, open ? FLY_OUT : FLY_BACK, delay)
  const flight = useAnimatedStyle(() => ({
    opacity: progress.value,
    transform: [{ scale: 0.2 + 0.8 * progress.value }, { rotate: `${90 * (progress.value - 1)}deg` }],
  }))
  return (
    <Animated.View
      aria-hidden={!open}
      style={[
        styles.orbit,
        {
          marginStart: x - ORBIT_BUTTON / 2,
          pointerEvents: open ? 'auto' : 'none',
          top: STAGE_HEIGHT / 2 + y - ORBIT_BUTTON / 2,
        },
        flight,
      ]}
    >
      <IconButton
        icon={action.icon}
        label={action.label}
        tone={action.isDanger ? 'danger' : 'primary'}
        disabled={!open}
        onPress={onPress}
      />
    </Animated.View>
  )
}

/** Springs to 1 while open and back to 0. */
function useProgress(open: boolean, spring: WithSpringConfig, delayMs = 0) {
  const still = useReducedMotion()
  const progress = useSharedValue(open ? 1 : 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: spring and delay change only with `open`
  useEffect(() => {
    const end = open ? 1 : 0
    progress.value = still ? end : withDelay(delayMs, withSpring(end, spring))
  }, [open, still])
  return progress
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    avatar: { borderRadius: AVATAR_SIZE / 2, overflow: 'hidden' },
    badge: {
      alignItems: 'center',
      backgroundColor: palette.background,
      borderRadius: BADGE / 2,
      height: BADGE,
      justifyContent: 'center',
      width: BADGE,
    },
    badgePlace: {
      marginStart: AVATAR_SIZE / 2 + BADGE_REACH - BADGE,
      position: 'absolute',
      start: '50%',
      top: (STAGE_HEIGHT + AVATAR_SIZE) / 2 + BADGE_REACH - BADGE,
    },
    cover: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      backgroundColor: 'rgba(0,0,0,0.35)',
      justifyContent: 'center',
    },
    orbit: { position: 'absolute', start: '50%' },
    stage: { alignItems: 'center', height: STAGE_HEIGHT, justifyContent: 'center' },
  })
