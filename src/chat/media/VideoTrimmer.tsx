import { useEffect, useRef, useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { RemoteImage } from '../../platform/remote'
import { loadVideo } from '../../platform/video'
import { useReducedMotion } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { Modal } from '../../ui/Modal'
import { useIsLow, useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { nativeDir, type Palette, spacing, useThemedStyles, webLtr } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import {
  CHAT_VIDEO_MAX_BYTES,
  CHAT_VIDEO_MAX_MS,
  clipLength,
  LENGTH_SLACK_MS,
  type MediaError,
  TRIM_SHORT_SIDE,
  timeLabel,
} from './mediaRules'
import { discardTemp, type PickedMedia, trimmed, type VideoToTrim, videoTrimmer } from './pickedMedia'
import { TrimGrip } from './TrimGrip'
import { TrimPreview } from './TrimPreview'
import { initialWindow, moveWindow, setWindowEnd, setWindowStart, type TrimWindow } from './trimWindow'
import { Veil } from './Veil'

const FRAMES = { count: 10, size: 112 }
const STRIP_HEIGHT = 56
const GRIP_WIDTH = 44

export interface VideoTrimmerProps {
  video: VideoToTrim
  /** Each of the three is an answer, after which the owner closes the window. */
  onCancel(): void
  onDone(clip: PickedMedia): void
  onError(error: MediaError): void
}

/** Where the user picks the part of a video that is sent. A large one is made smaller on the way. */
export function VideoTrimmer({ video, onCancel, onDone, onError }: VideoTrimmerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const { top, bottom } = useSafeAreaInsets()
  const { start, end } = useSides()
  const { height, width } = useWindowDimensions()
  // above what cuts it, the video would be too small to see
  const isBeside = useIsLow() && width > height
  const player = loadVideo()
  const trimmer = videoTrimmer()
  const frames = useFrames(video.uri)
  const [totalMs, setTotal] = useState(video.durationMs)
  const [part, setPart] = useState(() => initialWindow(video.durationMs))

  const learnLength = (ms: number) => {
    if (ms <= 0 || totalMs > 0) return
    setTotal(ms)
    setPart(initialWindow(ms))
  }
  const send = useGuarded(async () => {
    if (!trimmer) return
    const clip = await trimmer.trim(video.uri, part.start, part.end, TRIM_SHORT_SIDE).catch(() => null)
    if (!clip) return onError('trim_failed')
    const isLarge = clip.sizeBytes > CHAT_VIDEO_MAX_BYTES
    if (!isLarge && clip.durationMs <= CHAT_VIDEO_MAX_MS + LENGTH_SLACK_MS) return onDone(trimmed(clip))
    discardTemp({ uri: clip.uri, temp: true })
    onError(isLarge ? 'file_too_large' : 'trim_failed')
  })

  return (
    <Modal
      visible
      aria-label={t('chat.media.trim.title')}
      statusBarTranslucent
      animationType={still ? 'none' : 'slide'}
      onRequestClose={() => {
        if (!send.busy) onCancel()
      }}
    >
      <View
        style={[
          styles.screen,
          {
            paddingBottom: bottom + spacing.md,
            paddingEnd: end,
            paddingStart: start,
            paddingTop: top + spacing.md,
          },
        ]}
      >
        <Text role="heading" aria-level="1" style={styles.title}>
          {t('chat.media.trim.title')}
        </Text>
        <View style={[styles.parts, isBeside && styles.beside]}>
          {player ? (
            <TrimPreview
              facility={player}
              uri={video.uri}
              part={part}
              busy={send.busy}
              onLength={learnLength}
            />
          ) : (
            <View style={styles.fill} />
          )}
          <View style={[styles.controls, isBeside && styles.wider]}>
            <Text style={styles.hint}>{t('chat.media.trim.hint')}</Text>
            <Strip frames={frames} part={part} totalMs={totalMs} onChange={setPart} />
            {/* time runs to the right, in every language */}
            <View {...webLtr} style={[styles.times, nativeDir('ltr')]}>
              <Text style={styles.time}>{timeLabel(part.start)}</Text>
              <Text style={[styles.time, styles.length]}>{clipLength(part.end - part.start)}</Text>
              <Text style={styles.time}>{timeLabel(part.end)}</Text>
            </View>
            <View style={styles.buttons}>
              <View style={styles.fill}>
                <Button
                  variant="secondary"
                  label={t('chat.media.trim.cancel')}
                  disabled={send.busy}
                  onPress={onCancel}
                />
              </View>
              <View style={styles.fill}>
                <Button
                  icon="send"
                  label={t('chat.media.trim.send')}
                  disabled={send.busy || !trimmer || totalMs <= 0}
                  onPress={() => void send.run()}
                />
              </View>
            </View>
          </View>
        </View>
        {send.busy ? <Veil text={t('chat.media.trim.preparing')} /> : null}
      </View>
    </Modal>
  )
}

/** Small pictures from all over the video; their files go with the window. */
function useFrames(uri: string): readonly string[] {
  const [frames, setFrames] = useState<readonly string[]>([])
  useEffect(() => {
    let files: readonly string[] = []
    let isOver = false
    const discard = () => {
      for (const frame of files) discardTemp({ uri: frame, temp: true })
    }
    videoTrimmer()
      ?.thumbnails(uri, FRAMES.count, FRAMES.size)
      .then(found => {
        files = found
        if (isOver) discard()
        else setFrames(found)
      })
      .catch(() => undefined) // the part can be chosen without them
    return () => {
      isOver = true
      discard()
    }
  }, [uri])
  return frames
}

interface StripProps {
  frames: readonly string[]
  part: TrimWindow
  totalMs: number
  onChange(part: TrimWindow): void
}

function Strip({ frames, part, totalMs, onChange }: StripProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [width, setWidth] = useState(0)
  const held = useRef(part)

  /** The whole way that the finger has gone counts from where it began, so that nothing is lost at an edge. */
  const grip = (change: (from: TrimWindow, byMs: number) => TrimWindow) => ({
    onGrab: () => {
      held.current = part
    },
    onDrag: (dx: number) => onChange(change(held.current, (dx / width) * totalMs)),
    onStep: (byMs: number) => onChange(change(part, byMs)),
  })
  const place = (ms: number) => (ms / totalMs) * width
  const [left, right] = [place(part.start), place(part.end)]
  const [start, end] = [timeLabel(part.start), timeLabel(part.end)]
  return (
    <View
      {...webLtr}
      onLayout={({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width)}
      style={[styles.strip, nativeDir('ltr')]}
    >
      <View style={styles.frames}>
        {frames.map(uri => (
          <RemoteImage key={uri} source={{ uri }} fit="cover" style={styles.fill} />
        ))}
      </View>
      {width > 0 && totalMs > 0 ? (
        <>
          <View style={[styles.shade, { left: 0, width: left }]} />
          <View style={[styles.shade, { left: right, right: 0 }]} />
          <TrimGrip
            label={t('chat.media.trim.window', { start, end })}
            value={clipLength(part.end - part.start)}
            style={[styles.window, { left, width: Math.max(1, right - left) }]}
            {...grip((from, by) => moveWindow(from, by, totalMs))}
          />
          <TrimGrip
            label={t('chat.media.trim.startHandle', { time: start })}
            style={[styles.grip, { left: left - GRIP_WIDTH / 2 }]}
            {...grip((from, by) => setWindowStart(from, from.start + by))}
          >
            <View style={styles.handle} />
          </TrimGrip>
          <TrimGrip
            label={t('chat.media.trim.endHandle', { time: end })}
            style={[styles.grip, { left: right - GRIP_WIDTH / 2 }]}
            {...grip((from, by) => setWindowEnd(from, from.end + by, totalMs))}
          >
            <View style={styles.handle} />
          </TrimGrip>
        </>
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    beside: { flexDirection: 'row' },
    buttons: { flexDirection: 'row', gap: spacing.md, paddingHorizontal: spacing.md },
    controls: { gap: spacing.md, justifyContent: 'center' },
    fill: { flex: 1 },
    frames: {
      ...StyleSheet.absoluteFill,
      backgroundColor: palette.surface,
      borderRadius: 8,
      flexDirection: 'row',
      overflow: 'hidden',
    },
    grip: {
      alignItems: 'center',
      bottom: -6,
      justifyContent: 'center',
      position: 'absolute',
      top: -6,
      width: GRIP_WIDTH,
    },
    handle: { backgroundColor: palette.primary, borderRadius: 4, height: '100%', width: 10 },
    hint: { color: palette.muted, fontSize: 14, paddingHorizontal: spacing.md, textAlign: 'center' },
    length: { color: palette.text, fontWeight: '700' },
    parts: { flex: 1, gap: spacing.md },
    screen: { backgroundColor: palette.background, flex: 1, gap: spacing.md },
    shade: {
      backgroundColor: 'rgba(0,0,0,0.6)',
      bottom: 0,
      pointerEvents: 'none',
      position: 'absolute',
      top: 0,
    },
    strip: { height: STRIP_HEIGHT, marginHorizontal: GRIP_WIDTH / 2 },
    time: { color: palette.muted, fontSize: 14 },
    times: { flexDirection: 'row', justifyContent: 'space-between', marginHorizontal: GRIP_WIDTH / 2 },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
    wider: { flex: 1.5 }, // large letters need it
    window: { borderColor: palette.primary, borderWidth: 3, bottom: 0, position: 'absolute', top: 0 },
  })
