import { useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import type { Camera, CameraHandle } from '../../platform/camera'
import type { Permission } from '../../platform/once'
import { useReducedMotion } from '../../ui/accessibility'
import { actionFeedback, tapFeedback } from '../../ui/feedback'
import { isolated } from '../../ui/isolated'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { usePressScale } from '../../ui/usePressScale'
import type { CaptureMode } from './MediaCaptureSheet'
import { CHAT_VIDEO_MAX_MS, mimeOf, timeLabel } from './mediaRules'
import { OverlayButton } from './OverlayButton'
import { localFileSize, type PickedAsset } from './pickedMedia'
import { useRecording } from './useRecording'

const SHUTTER_SPRING = { damping: 14, stiffness: 420, mass: 0.5 }
/** What the camera is asked for, held upright; it doesn't say what it gives. */
const VIDEO_SIZE = { width: 720, height: 1280 }

export interface ViewfinderProps {
  camera: Camera
  mode: CaptureMode
  microphone: Permission
  askMicrophone(): Promise<void>
  onBack(): void
  onGallery(): void
  onCaptured(asset: PickedAsset): void
}

/** What the camera sees, with the buttons that take a photo or a video of it. */
export function Viewfinder({
  camera,
  mode,
  microphone,
  askMicrophone,
  onBack,
  onGallery,
  onCaptured,
}: ViewfinderProps) {
  const styles = useThemedStyles(makeStyles)
  const { t } = useTranslation()
  const insets = useSafeAreaInsets()
  const sides = useSides()
  const still = useReducedMotion()
  const view = useRef<CameraHandle>(null)
  const [facing, setFacing] = useState<'front' | 'back'>(mode === 'chat' ? 'front' : 'back')
  const [takes, setTakes] = useState<'picture' | 'video'>('picture')
  const [isReady, setReady] = useState(false)
  const [isRecording, setRecording] = useState(false)

  const flash = useSharedValue(0)
  const lit = useAnimatedStyle(() => ({ opacity: flash.value }))
  const photo = useGuarded(async () => {
    actionFeedback()
    if (!still) {
      flash.value = withSequence(withTiming(1, { duration: 60 }), withTiming(0, { duration: 260 }))
    }
    const picture = await view.current?.takePicture().catch(() => null)
    if (!picture) return
    const about = { durationMs: null, fileSize: null, mimeType: 'image/jpeg', fileName: 'photo.jpg' }
    onCaptured({ kind: 'image', ...picture, ...about, temp: true })
  })

  const start = useGuarded(async () => {
    if (!microphone.granted && microphone.canAskAgain) await askMicrophone()
    setRecording(true) // without the microphone it is a silent film
  })
  const recording = useRecording(isRecording, view, (uri, durationMs) => {
    setRecording(false)
    if (!uri) return
    const about = { fileSize: localFileSize(uri), mimeType: mimeOf(uri, true), fileName: null }
    onCaptured({ kind: 'video', uri, ...VIDEO_SIZE, durationMs, ...about, temp: true })
  })

  const isBusy = photo.busy || start.busy || isRecording
  const shutter = takes === 'picture' ? 'capture.shutter' : isRecording ? 'capture.stop' : 'capture.record'
  const press = () => {
    if (takes === 'picture') void photo.run()
    else if (isRecording) recording.stop()
    else void start.run()
  }
  return (
    <View style={styles.screen}>
      <camera.View
        ref={view}
        facing={facing}
        mode={takes}
        mirror={facing === 'front'}
        mute={!microphone.granted}
        onReady={() => setReady(true)}
        style={StyleSheet.absoluteFill}
      />
      <Animated.View style={[styles.flash, lit]} />
      <View style={[styles.top, sides, { paddingTop: insets.top + spacing.md }]}>
        <OverlayButton icon="close" label={t('capture.close')} disabled={isRecording} onPress={onBack} />
        {isRecording ? <Timer elapsedMs={recording.elapsedMs} /> : null}
        <OverlayButton
          icon="camera-reverse-outline"
          label={t('capture.flip')}
          disabled={isBusy}
          onPress={() => {
            setReady(false)
            setFacing(facing === 'front' ? 'back' : 'front')
          }}
        />
      </View>
      <View style={[styles.bottom, sides, { paddingBottom: insets.bottom + spacing.lg }]}>
        {mode === 'chat' && !isRecording ? (
          <View role="tablist" style={styles.modes}>
            {(['picture', 'video'] as const).map(one => (
              <Pressable
                key={one}
                role="tab"
                aria-selected={one === takes}
                aria-label={t(one === 'picture' ? 'capture.photoMode' : 'capture.videoMode')}
                disabled={isBusy}
                onPress={() => {
                  if (one === takes) return
                  tapFeedback()
                  setReady(false)
                  setTakes(one)
                }}
                style={[styles.mode, one === takes && styles.chosen]}
              >
                <Text style={[styles.modeText, one === takes && styles.chosenText]}>
                  {t(one === 'picture' ? 'capture.photoMode' : 'capture.videoMode')}
                </Text>
              </Pressable>
            ))}
          </View>
        ) : null}
        <View style={styles.row}>
          <View style={styles.side}>
            {isRecording ? null : (
              <OverlayButton
                icon="images-outline"
                label={t('capture.gallery')}
                disabled={isBusy}
                onPress={onGallery}
              />
            )}
          </View>
          <Shutter
            label={t(shutter)}
            disabled={!isReady || photo.busy || start.busy}
            isVideo={takes === 'video'}
            isRecording={isRecording}
            onPress={press}
          />
          <View style={styles.side} />
        </View>
      </View>
    </View>
  )
}

function Timer({ elapsedMs }: { elapsedMs: number }) {
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const light = useSharedValue(1)
  useEffect(() => {
    if (!still) light.value = withRepeat(withTiming(0.2, { duration: 500 }), -1, true)
  }, [still, light])
  const blinking = useAnimatedStyle(() => ({ opacity: light.value }))
  return (
    <View style={styles.timer}>
      <Animated.View style={[styles.dot, blinking]} />
      <Text role="timer" style={styles.time}>
        {isolated(`${timeLabel(elapsedMs)} / ${timeLabel(CHAT_VIDEO_MAX_MS)}`)}
      </Text>
    </View>
  )
}

interface ShutterProps {
  label: string
  disabled: boolean
  isVideo: boolean
  isRecording: boolean
  onPress(): void
}

function Shutter({ label, disabled, isVideo, isRecording, onPress }: ShutterProps) {
  const styles = useThemedStyles(makeStyles)
  const { style, onPressIn, onPressOut } = usePressScale(0.88, SHUTTER_SPRING)
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      onPressIn={onPressIn}
      onPressOut={onPressOut}
      style={disabled && styles.waiting}
    >
      <Animated.View style={[styles.shutter, style]}>
        <View style={[styles.core, isVideo && styles.red, isRecording && styles.square]} />
      </Animated.View>
    </Pressable>
  )
}

// on a picture of any colour, whatever the theme
const makeStyles = () =>
  StyleSheet.create({
    bottom: { bottom: 0, gap: spacing.lg, position: 'absolute' },
    chosen: { backgroundColor: '#FFFFFF' },
    chosenText: { color: '#000000' },
    core: { backgroundColor: '#FFFFFF', borderRadius: 30, height: 60, width: 60 },
    dot: { backgroundColor: '#FF3B30', borderRadius: 5, height: 10, width: 10 },
    flash: { ...StyleSheet.absoluteFill, backgroundColor: '#FFFFFF', pointerEvents: 'none' },
    mode: {
      backgroundColor: 'rgba(0,0,0,0.5)',
      borderRadius: 18,
      justifyContent: 'center',
      minHeight: 36,
      paddingHorizontal: spacing.md,
    },
    modes: { flexDirection: 'row', gap: spacing.sm, justifyContent: 'center' },
    modeText: { color: '#FFFFFF', fontSize: 15, fontWeight: '600' },
    red: { backgroundColor: '#FF3B30' },
    row: { alignItems: 'center', flexDirection: 'row', justifyContent: 'center' },
    screen: { backgroundColor: '#000000', flex: 1 },
    shutter: {
      alignItems: 'center',
      borderColor: '#FFFFFF',
      borderRadius: 38,
      borderWidth: 4,
      height: 76,
      justifyContent: 'center',
      width: 76,
    },
    side: { alignItems: 'center', flex: 1 },
    square: { borderRadius: 6, height: 30, width: 30 },
    time: { color: '#FFFFFF', fontSize: 16, fontWeight: '600' },
    timer: {
      alignItems: 'center',
      backgroundColor: 'rgba(0,0,0,0.5)',
      borderRadius: 18,
      flexDirection: 'row',
      gap: spacing.sm,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    top: {
      alignItems: 'center',
      flexDirection: 'row',
      justifyContent: 'space-between',
      paddingHorizontal: spacing.md,
      position: 'absolute',
      top: 0,
    },
    waiting: { opacity: 0.45 },
  })
