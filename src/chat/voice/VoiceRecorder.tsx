import { useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { IconButton } from '../../ui/IconButton'
import { isolated } from '../../ui/isolated'
import { useAsWindow } from '../../ui/openWindows'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useOnFocus } from '../../ui/useOnFocus'
import { pauseVoice } from './playback'
import { type Recording, type RecordingResult, type RecordingState, startRecording } from './recording'
import { Track } from './Track'
import type { VoiceClip } from './voiceClip'
import { formatVoiceDuration, VOICE_MAX_MS } from './voiceRules'

export interface VoiceRecorderProps {
  onSend(clip: VoiceClip): void
  onClose(): void
  /** Why nothing was sent. */
  onNotice(text: string): void
}

/** Records from the moment it is shown, in place of the composer. */
export function VoiceRecorder({ onSend, onClose, onNotice }: VoiceRecorderProps) {
  const { t } = useTranslation()
  const [recording, setRecording] = useState<Recording | null>(null)
  useAsWindow()
  const latest = useRef<(result: RecordingResult) => void>(undefined)
  useEffect(() => {
    latest.current = result => {
      if (result && 'clip' in result) onSend(result.clip)
      else if (result) onNotice(t(result.reason))
      onClose()
    }
  })
  useEffect(() => {
    pauseVoice() // it would be heard in the recording
    const started = startRecording(result => latest.current?.(result))
    setRecording(started)
    return started.cancel // after a press on Send this changes nothing
  }, [])
  // another screen has opened above: the microphone must neither go on listening nor be missing there
  useOnFocus(useCallback(() => recording?.cancel, [recording]))
  return recording ? <Bar recording={recording} /> : null
}

const LABELS = {
  recording: 'voice.recording',
  limit: 'voice.limitReached',
  ended: 'voice.send', // what is left to do
  finishing: 'voice.checking',
} as const

function Bar({ recording }: { recording: Recording }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { phase, elapsedMs }: RecordingState = recording.use()
  const isOn = phase === 'recording'
  return (
    <View style={styles.bar}>
      <IconButton icon="trash-outline" tone="danger" label={t('voice.cancel')} onPress={recording.cancel} />
      <View style={styles.middle}>
        <View style={styles.line}>
          <View style={styles.state}>
            <View style={[styles.dot, { backgroundColor: isOn ? palette.danger : palette.muted }]} />
            <Text aria-live="polite" style={styles.label}>
              {phase === 'starting' ? '…' : t(LABELS[phase])}
            </Text>
          </View>
          <Text numberOfLines={1} style={styles.time}>
            {isolated(`${formatVoiceDuration(elapsedMs)} / ${formatVoiceDuration(VOICE_MAX_MS)}`)}
          </Text>
        </View>
        <Track fraction={elapsedMs / VOICE_MAX_MS} color={palette.primary} />
      </View>
      <IconButton
        filled
        icon="send"
        label={t('voice.send')}
        disabled={phase === 'starting' || phase === 'finishing'}
        onPress={recording.send}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    bar: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    dot: { borderRadius: 5, height: 10, width: 10 },
    label: { color: palette.text, flexShrink: 1, fontSize: 15 },
    line: { alignItems: 'center', columnGap: spacing.sm, flexDirection: 'row', flexWrap: 'wrap' },
    middle: { flex: 1, gap: 6 },
    state: { alignItems: 'center', flexDirection: 'row', flexGrow: 1, flexShrink: 1, gap: spacing.sm },
    time: { color: palette.muted, fontSize: 13, fontVariant: ['tabular-nums'] },
  })
