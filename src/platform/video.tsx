import type { VideoPlayer as NativePlayer } from 'expo-video'
import { type ComponentType, useEffect, useMemo, useRef, useState } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { hasNative } from './native'
import { once } from './once'
import type { RemoteSource } from './remote'

export interface VideoPlayer {
  play(): void
  pause(): void
  seek(ms: number): void
}
export interface VideoEvents {
  /** 0: the file doesn't tell its length. */
  loaded?(durationMs: number): void
  time?(ms: number): void
  /** False also while it loads or seeks. */
  playing?(on: boolean): void
  end?(): void
  error?(): void
}
export interface VideoViewProps {
  player: VideoPlayer
  controls: boolean
  style?: StyleProp<ViewStyle>
}
export interface Video {
  /** A hook: it starts at once, does not loop, and is freed with its view. */
  usePlayer(source: RemoteSource, events?: VideoEvents): VideoPlayer
  /** The whole picture, fitted inside. */
  View: ComponentType<VideoViewProps>
}

interface PhonePlayer extends VideoPlayer {
  native: NativePlayer
}

export const loadVideo = once<Video>(() => {
  if (!hasNative('ExpoVideo')) return null
  const V = require('expo-video') as typeof import('expo-video')

  return {
    usePlayer(source, events) {
      const now = useRef(events)
      useEffect(() => {
        now.current = events
      })
      const [used, setUsed] = useState(source)
      if (used.uri !== source.uri) setUsed(source) // a new token alone would begin the video anew

      // they listen from the first moment on: a small file is loaded before any effect runs
      const native = V.useVideoPlayer(used, player => {
        player.loop = false
        player.timeUpdateEventInterval = 0.25
        player.addListener('sourceLoad', ({ duration }) =>
          now.current?.loaded?.(Math.max(0, Math.round(duration * 1000))),
        )
        player.addListener('timeUpdate', ({ currentTime }) =>
          now.current?.time?.(Math.round(currentTime * 1000)),
        )
        player.addListener('playingChange', ({ isPlaying }) => now.current?.playing?.(isPlaying))
        player.addListener('playToEnd', () => now.current?.end?.())
        player.addListener('statusChange', ({ status }) => {
          if (status === 'error') now.current?.error?.()
        })
        player.play()
      })
      return useMemo(
        (): PhonePlayer => ({
          native,
          play: () => native.play(),
          pause: () => native.pause(),
          seek(ms) {
            native.currentTime = ms / 1000
          },
        }),
        [native],
      )
    },

    View({ player, controls, style }) {
      return (
        <V.VideoView
          player={(player as PhonePlayer).native}
          nativeControls={controls}
          contentFit="contain"
          fullscreenOptions={{ enable: false }} // a window of its own, for which the phone would stop the app
          surfaceType="textureView" // the other kind stays where it is while its window moves or is enlarged
          style={style}
        />
      )
    },
  }
})
