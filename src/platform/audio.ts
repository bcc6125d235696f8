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

/** What becomes of somebody's music. Speech over it can't be understood; a chime may sound along with it. */
type Mode = 'duckOthers' | 'mixWithOthers'

export const loadAudio = once<Audio>(() => {
  if (!hasNative('ExpoAudio')) return null
  const A = require('expo-audio') as typeof import('expo-audio')

  /** It holds for the whole app, so each player takes its own before it plays: without one, the music stops. */
  let mode: Mode | null = null
  let inForce = Promise.resolve()
  function take(next: Mode): Promise<void> {
    if (mode === next) return inForce
    mode = next
    inForce = A.setAudioModeAsync({
      playsInSilentMode: true,
      interruptionMode: next,
      shouldPlayInBackground: false,
      shouldRouteThroughEarpiece: false,
      allowsBackgroundRecording: false,
    }).catch(error => {
      mode = null
      throw error
    })
    return inForce
  }

  return {
    prepare: () => take('duckOthers'),

    player(source, progress, failed) {
      const player = A.createAudioPlayer(source, { updateInterval: PROGRESS_MS })
      const listener = player.addListener('playbackStatusUpdate', status => {
        if (status.error) failed?.(status.error)
        else progress?.(Math.round(status.currentTime * 1000), status.didJustFinish)
      })
      let released = false // after that, any use of the package's player throws
      let wanted = false
      const begin = () => {
        if (wanted && !released) player.play()
      }
      return {
        play() {
          wanted = true
          take(typeof source === 'number' ? 'mixWithOthers' : 'duckOthers').then(begin, begin)
        },
        pause() {
          wanted = false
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
