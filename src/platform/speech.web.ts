import { keepBlob } from './blobs'
import { lacks, onEmit, record, settingsOf } from './hook'
import { once } from './once'
import type { Speech, SpeechEvents, SpeechOptions } from './speech'

const SAMPLE_RATE = 16_000

/** Hears nothing: a test supplies the words, and the rest runs as on the phone. */
export const loadSpeech = once<Speech>(() => {
  if (lacks('speech')) return null
  const listeners = new Set<SpeechEvents>()
  let run: SpeechOptions | null = null

  function tell(call: (events: SpeechEvents) => void): void {
    for (const events of [...listeners]) call(events)
  }

  function finish(): void {
    const ending = run
    if (!ending) return
    run = null
    const recording = ending.record ? keepBlob(silence()) : null
    tell(events => events.audioEnd?.(recording, Date.now()))
    tell(events => events.end?.())
  }

  onEmit('speech', 'result', (transcript: string, final: boolean) => {
    tell(events => events.result?.(transcript, final))
    if (final && !run?.continuous) finish()
  })
  onEmit('speech', 'error', (code: string, message = '') => {
    tell(events => events.error?.(code, message))
    finish()
  })
  onEmit('speech', 'end', finish)
  for (const event of ['start', 'audioStart', 'audioEnd'] as const) {
    onEmit('speech', event, (...args: unknown[]) => {
      tell(events => (events[event] as ((...args: unknown[]) => void) | undefined)?.(...args))
    })
  }

  return {
    isAvailable: () => settingsOf('speech').available,
    canRecord: () => settingsOf('speech').recording,
    requestPermission: async () => settingsOf('speech').granted,
    start(options) {
      record('speech', 'start', options)
      run = options
      queueMicrotask(() => {
        if (run !== options) return
        tell(events => events.start?.())
        tell(events => events.audioStart?.(Date.now()))
      })
    },
    stop() {
      record('speech', 'stop')
      queueMicrotask(finish)
    },
    abort() {
      record('speech', 'abort')
      queueMicrotask(finish)
    },
    listen(events) {
      listeners.add(events)
      return () => listeners.delete(events)
    },
  }
})

/** One second as WAV, 16 bit, mono. */
function silence(): Blob {
  const size = SAMPLE_RATE * 2
  const header = new DataView(new ArrayBuffer(44))
  const text = (at: number, letters: string) =>
    [...letters].forEach((letter, i) => {
      header.setUint8(at + i, letter.charCodeAt(0))
    })
  text(0, 'RIFF')
  header.setUint32(4, 36 + size, true)
  text(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true) // PCM
  header.setUint16(22, 1, true) // one channel
  header.setUint32(24, SAMPLE_RATE, true)
  header.setUint32(28, SAMPLE_RATE * 2, true)
  header.setUint16(32, 2, true)
  header.setUint16(34, 16, true)
  text(36, 'data')
  header.setUint32(40, size, true)
  return new Blob([header, new Uint8Array(size)], { type: 'audio/wav' })
}
