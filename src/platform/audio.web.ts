import type { Audio } from './audio'
import { lacks, record } from './hook'
import { once } from './once'
import { openSource } from './openSource'
import type { RemoteSource } from './remote'

/** In a browser bundle a required sound is its address, not a number. */
const sourceOf = (source: RemoteSource | number): RemoteSource =>
  typeof source === 'object' ? source : { uri: String(source) }

export const loadAudio = once<Audio>(() => {
  if (lacks('audio')) return null
  return {
    async prepare() {},

    player(given, { progress, failed, silenced } = {}) {
      const source = sourceOf(given)
      const element = new window.Audio()
      let playing = false // what was asked for; the sound may still be on its way
      const report = (finished: boolean) => progress?.(Math.round(element.currentTime * 1000), finished)
      const fail = (message: string) => {
        playing = false
        failed?.(message)
      }
      const start = () =>
        element.play().catch((error: Error) => {
          if (playing && error.name !== 'AbortError') fail(error.message) // aborted: paused or moved on
        })
      element.ontimeupdate = () => element.ended || report(false)
      element.onended = () => {
        playing = false
        report(true)
      }
      const tellSilence = () => {
        if (playing && !element.ended) silenced?.(element.paused)
      }
      element.onpause = element.onplay = tellSilence
      element.onerror = () => fail(element.error?.message ?? 'not playable')

      const close = openSource(
        source,
        address => {
          element.src = address
          if (playing) start()
        },
        fail,
      )
      return {
        play() {
          record('audio', 'play', source.uri)
          playing = true
          if (element.src) start()
        },
        pause() {
          playing = false
          element.pause()
        },
        async seek(ms) {
          element.currentTime = ms / 1000
        },
        release() {
          playing = false
          element.ontimeupdate = element.onended = element.onerror = element.onpause = element.onplay = null
          element.pause()
          element.removeAttribute('src')
          close()
        },
      }
    },
  }
})
