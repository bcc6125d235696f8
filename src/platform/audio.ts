import { hasNative } from './native'
import { once } from './once'
import type { RemoteSource } from './remote'

const PROGRESS_MS = 200

export interface AudioPlayer {
  play(): void
  pause(): void
  seek(ms: number): Promise<void>
  release(): void
}

export interface Audio {
  /** Lets sound play even when the phone is silenced. */
  prepare(): Promise<void>
  /** A number is a bundled sound. `failed`: the source can't be fetched or played. */
  player(
    source: RemoteSource | number,
    progress?: (positionMs: number, finished: boolean) => void,
    failed?: (message: string) => void,
  ): AudioPlayer
}

export const loadAudio = once<Audio>(() => {
  if (!hasNative('ExpoAudio')) return null
  const A = require('expo-audio') as typeof import('expo-audio')
  return {
    prepare: () =>
      A.setAudioModeAsync({
        playsInSilentMode: true,
        interruptionMode: 'duckOthers', // speech over somebody's music can't be understood
        shouldPlayInBackground: false,
        shouldRouteThroughEarpiece: false,
        allowsBackgroundRecording: false,
      }),

    player(source, progress, failed) {
      const player = A.createAudioPlayer(source, { updateInterval: PROGRESS_MS })
      const listener = player.addListener('playbackStatusUpdate', status => {
        if (status.error) failed?.(status.error)
        else progress?.(Math.round(status.currentTime * 1000), status.didJustFinish)
      })
      let released = false // after that, any use of the package's player throws
      return {
        play() {
          if (!released) player.play()
        },
        pause() {
          if (!released) player.pause()
        },
        async seek(ms) {
          if (!released) await player.seekTo(ms / 1000)
        },
        release() {
          if (released) return
          released = true
          listener.remove()
          player.remove()
          player.release() // `remove` alone leaves the decoder to the garbage collector
        },
      }
    },
  }
})
