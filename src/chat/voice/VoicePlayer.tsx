import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import { tapFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { nativeDir, spacing, usePalette, useThemedStyles, webLtr } from '../../ui/theme'
import { toggleVoice, useVoice } from './playback'
import { Track } from './Track'
import { formatVoiceDuration, playFraction } from './voiceRules'

export interface VoicePlayerProps {
  roomId: Id
  messageId: Id
  durationMs: number
  localUri?: string
  /** On a bubble of the user's own colour. */
  mine: boolean
  onError(text: string): void
}

const ICONS = { idle: 'play', loading: 'hourglass-outline', playing: 'pause' } as const

/** Runs from the left in every language, as players do. */
export function VoicePlayer({ roomId, messageId, durationMs, localUri, mine, onError }: VoicePlayerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { status, positionMs } = useVoice(messageId)
  const isPlaying = status === 'playing'
  const color = mine ? palette.primaryText : palette.primary
  const duration = formatVoiceDuration(durationMs)
  return (
    <View {...webLtr} style={[styles.player, nativeDir('ltr')]}>
      <Pressable
        role="button"
        aria-label={isPlaying ? t('voice.pause') : t('voice.play', { duration })}
        aria-busy={status === 'loading'}
        hitSlop={4}
        onPress={() => {
          tapFeedback()
          void toggleVoice({ roomId, messageId, localUri }, () => onError(t('voice.failed')))
        }}
        style={({ pressed }) => [styles.button, { borderColor: color }, pressed && styles.pressed]}
      >
        <Glyph name={ICONS[status]} size={20} color={color} />
      </Pressable>
      <View style={styles.track}>
        <Track fraction={playFraction(positionMs, durationMs)} color={color} />
      </View>
      <Text style={[styles.time, { color }]}>
        {isPlaying || positionMs > 0 ? formatVoiceDuration(positionMs) : duration}
      </Text>
    </View>
  )
}

const makeStyles = () =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      borderRadius: 20,
      borderWidth: 1.5,
      height: 40,
      justifyContent: 'center',
      width: 40,
    },
    player: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, maxWidth: '100%', width: 220 },
    pressed: { opacity: 0.6 },
    time: { fontSize: 13, fontVariant: ['tabular-nums'] },
    track: { flex: 1 },
  })
