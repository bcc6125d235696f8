import { hasNative } from './native'
import { once, type Stop } from './once'
import { askInTurn } from './question'

export interface SpeechOptions {
  locale: string
  continuous: boolean
  /** Keeps what was said as a file; see `audioEnd`. */
  record: boolean
}
export interface SpeechEvents {
  start?(): void
  /** `at` is epoch milliseconds here and below. */
  audioStart?(at: number | null): void
  result?(transcript: string, final: boolean): void
  audioEnd?(uri: string | null, at: number | null): void
  /** Always the last one, after an error too. */
  end?(): void
  error?(code: string, message: string): void
}
export interface Speech {
  isAvailable(): boolean
  canRecord(): boolean
  /** Microphone and recognition together. */
  requestPermission(): Promise<boolean>
  start(options: SpeechOptions): void
  /** Finishes and delivers; `abort` throws away. */
  stop(): void
  abort(): void
  /** There is one recogniser for the whole app: listen only while your own run lasts. */
  listen(events: SpeechEvents): Stop
}

export const loadSpeech = once<Speech>(() => {
  if (!hasNative('ExpoSpeechRecognition')) return null
  const { ExpoSpeechRecognitionModule: recogniser } =
    require('expo-speech-recognition') as typeof import('expo-speech-recognition')
  return {
    isAvailable: () => recogniser.isRecognitionAvailable(),
    canRecord: () => recogniser.supportsRecording(),
    requestPermission: async () => (await askInTurn(() => recogniser.requestPermissionsAsync())).granted,
    start: ({ locale, continuous, record }) =>
      recogniser.start({
        lang: locale,
        continuous,
        interimResults: true,
        maxAlternatives: 1,
        addsPunctuation: true,
        recordingOptions: record
          ? { persist: true, outputSampleRate: 16_000, outputEncoding: 'pcmFormatInt16' }
          : undefined,
      }),
    stop: () => recogniser.stop(),
    abort: () => recogniser.abort(),
    listen(events) {
      const listeners = [
        recogniser.addListener('start', () => events.start?.()),
        recogniser.addListener('audiostart', event => events.audioStart?.(event.timestamp ?? null)),
        recogniser.addListener('result', event =>
          events.result?.(event.results[0]?.transcript ?? '', event.isFinal),
        ),
        recogniser.addListener('audioend', event => events.audioEnd?.(event.uri, event.timestamp ?? null)),
        recogniser.addListener('end', () => events.end?.()),
        recogniser.addListener('error', event => events.error?.(event.error, event.message)),
      ]
      return () => {
        for (const listener of listeners) listener.remove()
      }
    },
  }
})
