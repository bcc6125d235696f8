import { useEffect, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Video } from '../../platform/video'
import { Glyph } from '../../ui/Glyph'
import type { TrimWindow } from './trimWindow'

/** So far before its beginning a player may be after a seek, which goes to the last whole picture. */
const EARLY_MS = 500
/** A player also stands still for a moment each time it starts over. */
const STOPPED_MS = 300

export interface TrimPreviewProps {
  facility: Video
  uri: string
  part: TrimWindow
  busy: boolean
  onLength(ms: number): void
}

/** Plays the chosen part over and over. */
export function TrimPreview({ facility, uri, part, busy, onLength }: TrimPreviewProps) {
  const { t } = useTranslation()
  const [isPlaying, setPlaying] = useState(true)
  const stopping = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(stopping.current), [])

  const player = facility.usePlayer(
    { uri },
    {
      loaded: onLength,
      time(ms) {
        if (ms >= part.end || ms < part.start - EARLY_MS) player.seek(part.start)
      },
      end() {
        player.seek(part.start)
        if (!busy) player.play()
      },
      playing(on) {
        clearTimeout(stopping.current)
        if (on) setPlaying(true)
        else stopping.current = setTimeout(() => setPlaying(false), STOPPED_MS)
      },
    },
  )
  useEffect(() => player.seek(part.start), [player, part.start])
  useEffect(() => {
    if (busy) player.pause()
  }, [player, busy])

  return (
    <Pressable
      role="button"
      aria-label={t(isPlaying ? 'chat.media.trim.pause' : 'chat.media.trim.play')}
      onPress={() => {
        clearTimeout(stopping.current)
        setPlaying(!isPlaying)
        if (isPlaying) player.pause()
        else player.play()
      }}
      style={styles.preview}
    >
      <facility.View player={player} controls={false} style={styles.picture} />
      {isPlaying ? null : (
        <View style={styles.paused}>
          <Glyph name="play-circle" size={64} color="#FFFFFF" />
        </View>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  paused: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    backgroundColor: 'rgba(0,0,0,0.25)',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  picture: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  preview: { flex: 1, overflow: 'hidden' },
})
