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

export interface AudioEvents {
  progress?(positionMs: number, finished: boolean): void
  /** The source can't be fetched or played. */
  failed?(message: string): void
  /** Something else has silenced what should play: another app, a call, unplugged headphones. Or it goes on by itself. */
  silenced?(isSilent: boolean): void
}

export interface Audio {
  /** Lets sound play even when the phone is silenced. */
  prepare(): Promise<void>
  /** A number is a bundled sound. */
  player(source: RemoteSource | number, events?: AudioEvents): AudioPlayer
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

    player(source, { progress, failed, silenced } = {}) {
      const player = A.createAudioPlayer(source, { updateInterval: PROGRESS_MS })
      let released = false // after that, any use of the package's player throws
      let wanted = false
      /** As whoever asked for it was told last. */
      let playing = false
      const hear = (isPlaying: boolean) => {
        if (!wanted || playing === isPlaying) return
        playing = isPlaying
        silenced?.(!isPlaying)
      }
      const listener = player.addListener('playbackStatusUpdate', status => {
        if (status.error) return failed?.(status.error)
        progress?.(Math.round(status.currentTime * 1000), status.didJustFinish)
        // a report may be older than the press that made it play
        if (!status.didJustFinish && !status.isBuffering) hear(status.playing || player.playing)
      })
      const begin = () => {
        if (!wanted || released) return
        playing = true
        player.play()
        if (player.isLoaded) hear(player.playing) // during a call it doesn't begin, and says nothing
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
