import { useCallback, useEffect, useRef, useState } from 'react'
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
import { onAppState } from '../../platform/appState'
import type { Camera, CameraHandle } from '../../platform/camera'
import { openAppSettings } from '../../platform/links'
import type { Permission } from '../../platform/once'
import { trackPermission } from '../../services/api'
import { useReducedMotion } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { actionFeedback, tapFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { isolated } from '../../ui/isolated'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { usePressScale } from '../../ui/usePressScale'
import type { CaptureMode } from './MediaCaptureSheet'
import { CHAT_VIDEO_MAX_MS, mimeOf, timeLabel } from './mediaRules'
import { OverlayButton } from './OverlayButton'
import { discardTemp, localFileSize, type PickedAsset } from './pickedMedia'

const CLOCK_MS = 200
const SHUTTER_SPRING = { damping: 14, stiffness: 420, mass: 0.5 }
/** What the camera is asked for, held upright; it doesn't say what it gives. */
const VIDEO_SIZE = { width: 720, height: 1280 }

export interface LiveCameraProps {
  camera: Camera
  mode: CaptureMode
  onBack(): void
  onGallery(): void
  onCaptured(asset: PickedAsset): void
}

export function LiveCamera(props: LiveCameraProps) {
  const styles = useThemedStyles(makeStyles)
  const { t } = useTranslation()
  const insets = useSafeAreaInsets()
  const sides = useSides()
  const { camera, onBack } = props
  const { permission, microphone, ask, askMicrophone } = usePermissions(camera)
  if (permission?.granted && microphone) {
    return <Viewfinder {...props} microphone={microphone} askMicrophone={askMicrophone} />
  }
  return (
    <View style={styles.screen}>
      {permission && !permission.granted ? (
        <View style={styles.denied}>
          <Glyph name="camera-outline" size={44} color="#FFFFFF" />
          <Text style={styles.ask}>
            {t(permission.canAskAgain ? 'capture.cameraAsk' : 'capture.cameraDenied')}
          </Text>
          {permission.canAskAgain ? (
            <Button label={t('capture.allowCamera')} onPress={ask} />
          ) : (
            <Button
              label={t('capture.openSettings')}
              onPress={() => void openAppSettings().catch(() => undefined)}
            />
          )}
        </View>
      ) : null}
      <OverlayButton
        icon="close"
        label={t('capture.close')}
        onPress={onBack}
        style={[styles.corner, { start: sides.start + spacing.md, top: insets.top + spacing.md }]}
      />
    </View>
  )
}

const REFUSED: Permission = { granted: false, canAskAgain: false }

function usePermissions(camera: Camera) {
  const [permission, setPermission] = useState<Permission | null>(null)
  const [microphone, setMicrophone] = useState<Permission | null>(null)
  const isAsking = useRef(false)

  const ask = useCallback(async () => {
    isAsking.current = true
    const answer = await camera.requestPermission('camera').catch(() => null)
    isAsking.current = false
    if (answer) trackPermission('camera', answer.granted)
    setPermission(answer ?? { granted: false, canAskAgain: true })
  }, [camera])

  useEffect(() => {
    const look = async () => {
      const [seen, heard] = await Promise.all([
        camera.permission('camera').catch(() => REFUSED),
        camera.permission('microphone').catch(() => REFUSED),
      ])
      setMicrophone(heard)
      return seen
    }
    void look().then(seen => {
      if (seen.granted || !seen.canAskAgain) setPermission(seen)
      else void ask()
    })
    // the user may have been in the settings
    return onAppState(state => {
      if (state === 'active' && !isAsking.current) void look().then(setPermission)
    })
  }, [camera, ask])

  const askMicrophone = async () => {
    const answer = await camera.requestPermission('microphone').catch(() => REFUSED)
    setMicrophone(answer)
  }
  return { permission, microphone, ask: () => void ask(), askMicrophone }
}

interface ViewfinderProps extends LiveCameraProps {
  microphone: Permission
  askMicrophone(): Promise<void>
}

function Viewfinder({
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

/**
 * Records for as long as it is told to, or until the film is full. What breaks off because the app has left the front
 * is thrown away: a film goes out at once, and nobody has said that this one may.
 */
function useRecording(
  isOn: boolean,
  view: React.RefObject<CameraHandle | null>,
  ended: (uri: string | null, durationMs: number) => void,
) {
  const [elapsedMs, setElapsed] = useState(0)
  const isEnough = useRef(false)
  const latest = useRef(ended)
  useEffect(() => {
    latest.current = ended
  })
  useEffect(() => {
    if (!isOn) return
    const startedAt = Date.now()
    const passed = () => Math.min(CHAT_VIDEO_MAX_MS, Date.now() - startedAt)
    setElapsed(0)
    isEnough.current = false
    let isCut = false
    const stopWatching = onAppState(state => {
      if (state === 'active' || isEnough.current) return
      isCut = true
      view.current?.stopRecording() // the phone does so by itself, a browser films on
    })
    const clock = setInterval(() => setElapsed(passed()), CLOCK_MS)
    const recording = view.current?.record({ maxSeconds: CHAT_VIDEO_MAX_MS / 1000 }).catch(() => null)
    void Promise.resolve(recording).then(clip => {
      if (clip && isCut) discardTemp({ uri: clip.uri, temp: true })
      latest.current(isCut ? null : (clip?.uri ?? null), passed())
    })
    return () => {
      clearInterval(clock)
      stopWatching()
    }
  }, [isOn, view])
  const stop = () => {
    isEnough.current = true
    view.current?.stopRecording()
  }
  return { elapsedMs, stop }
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
    ask: { color: '#FFFFFF', fontSize: 17, lineHeight: 24, maxWidth: 420, textAlign: 'center' },
    bottom: { bottom: 0, gap: spacing.lg, position: 'absolute' },
    chosen: { backgroundColor: '#FFFFFF' },
    chosenText: { color: '#000000' },
    core: { backgroundColor: '#FFFFFF', borderRadius: 30, height: 60, width: 60 },
    corner: { position: 'absolute' },
    denied: { alignItems: 'center', flex: 1, gap: spacing.lg, justifyContent: 'center', padding: spacing.xl },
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
