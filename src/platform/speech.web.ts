import { keepBlob } from './blobs'
import { lacks, onEmit, record, settingsOf } from './hook'
import { once } from './once'
import type { Speech, SpeechEvents, SpeechOptions } from './speech'

const SAMPLE_RATE = 16_000

/** Goes with a voice message from the microphone, which has to have words. */
const NO_WORDS = '(a browser makes out no words)'

/** Understands nothing: a test supplies the words, and the rest runs as on the phone. */
export const loadSpeech = once<Speech>(() => {
  if (lacks('speech')) return null
  const listeners = new Set<SpeechEvents>()
  let run: SpeechOptions | null = null
  let isHeard = false
  let sound: Promise<(() => Promise<Blob>) | null> = Promise.resolve(null)

  function tell(call: (events: SpeechEvents) => void): void {
    for (const events of [...listeners]) call(events)
  }

  function finish(): void {
    const ending = run
    if (!ending) return
    run = null
    const end = (recording: string | null) => {
      tell(events => events.audioEnd?.(recording, Date.now()))
      tell(events => events.end?.())
    }
    if (ending.record) {
      if (!isHeard && settingsOf('speech').microphone) tell(events => events.result?.(NO_WORDS, true))
      void sound.then(stop => stop?.() ?? silence()).then(blob => end(keepBlob(blob)))
    } else {
      end(null)
    }
  }

  onEmit('speech', 'result', (transcript: string, final: boolean) => {
    isHeard = true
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
      isHeard = false
      const isReal = options.record && settingsOf('speech').microphone
      sound = isReal ? recordSound().catch(() => null) : Promise.resolve(null)
      void sound.then(() => {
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

/** From the computer's own microphone, until the function that it gives is called. */
async function recordSound(): Promise<() => Promise<Blob>> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const recorder = new MediaRecorder(stream)
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  recorder.start()
  return async () => {
    const ended = new Promise(resolve => {
      recorder.onstop = resolve
    })
    recorder.stop()
    await ended
    for (const track of stream.getTracks()) track.stop()
    return new Blob(parts, { type: recorder.mimeType })
  }
}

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
