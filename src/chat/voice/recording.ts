import { type BareKey, currentLanguage } from '../../i18n/i18n'
import { onAppState } from '../../platform/appState'
import { loadFileSystem } from '../../platform/files'
import { loadAudioCompress } from '../../platform/ownModules'
import { cutRecording } from '../../platform/recordings'
import { loadSpeech } from '../../platform/speech'
import { log } from '../../services/log'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { dictationLang } from '../../ui/dictation'
import type { VoiceClip } from './voiceClip'
import { joinTranscript, VOICE_MAX_MS, VOICE_MIN_MS } from './voiceRules'

const TICK_MS = 200
const BIT_RATE = 32_000
/** How long the recognition may go on understanding, and then how long it may take to give up. */
const STOP_MS = 4000
const ABORT_MS = 1000

export interface RecordingState {
  phase: 'starting' | 'recording' | 'limit' | 'ended' | 'finishing'
  elapsedMs: number
}
/** What was recorded, or the text that says why there is nothing to send; null: it isn't wanted. */
export type RecordingResult = { clip: VoiceClip } | { reason: BareKey } | null

const logger = log('voice')

/** There is one microphone: a recording begins when the last one has let go of it. */
let last: Promise<void> = Promise.resolve()

/** Records at once, and calls `ended` when all is done, also after the screen has gone. */
export function startRecording(ended: (result: RecordingResult) => void) {
  const state = createStore<RecordingState>({ phase: 'starting', elapsedMs: 0 })
  const change = (part: Partial<RecordingState>) => state.set({ ...state.get(), ...part })
  const isMine = sessionGuard()
  const speech = loadSpeech()

  let wanted: boolean | null = null
  let startedAt: number | null = null
  /** When the user, or the limit, said that it is enough. */
  let stoppedAt = Number.POSITIVE_INFINITY
  let file: string | null = null
  const segments: string[] = []
  let interim = ''
  let hasFailed = false
  let isOver = false
  let isSettled = false
  let tick: ReturnType<typeof setInterval> | undefined
  let patience: ReturnType<typeof setTimeout> | undefined
  let stopListening: (() => void) | null = null
  let release = () => {}

  async function makeClip(): Promise<RecordingResult> {
    if (!file || startedAt === null) return { reason: 'voice.failed' }
    const durationMs = Math.min(VOICE_MAX_MS, stoppedAt - startedAt)
    if (durationMs < VOICE_MIN_MS) return { reason: 'voice.tooShort' }
    const transcript = joinTranscript(segments, interim)
    if (!transcript) return { reason: 'voice.notUnderstood' }
    try {
      const compress = loadAudioCompress()
      if (!compress) throw new Error('audio compression unavailable')
      const made = await compress.compressToM4a(await cutRecording(file, durationMs), BIT_RATE)
      // by this name it is found when everything of the user's is deleted
      const uri = loadFileSystem()?.move(made, `mevra-voice-${Date.now()}.m4a`) ?? made
      return { clip: { uri, durationMs, transcript, mimeType: 'audio/mp4', temp: true } }
    } catch (error) {
      logger.warn('voice compression failed', { message: (error as Error).message })
      return { reason: 'voice.failed' }
    }
  }

  async function conclude(find: () => RecordingResult | Promise<RecordingResult>): Promise<void> {
    if (isSettled) return
    isSettled = true
    stopListening?.()
    clearInterval(tick)
    clearTimeout(patience)
    release()
    const result = isMine() ? await find() : null
    const files = loadFileSystem()
    if (file) files?.remove(file) // what is sent is a copy
    if (isMine()) return ended(result)
    if (result && 'clip' in result) files?.remove(result.clip.uri) // the user's other files went before it was there
    ended(null)
  }

  /** The recognition has nothing more to say. What becomes of the recording is for the user to decide. */
  function over(): void {
    isOver = true
    clearInterval(tick)
    stoppedAt = Math.min(stoppedAt, Date.now())
    if (wanted !== null) void conclude(wanted ? makeClip : () => null)
    else if (state.get().phase === 'recording') change({ phase: 'ended' }) // who goes on speaking isn't heard
  }

  /** The microphone doesn't listen behind the app, or its lock. What was said until then waits for the user. */
  function leave(): void {
    if (wanted !== null || isOver) return
    if (startedAt === null) finish(false)
    else speech?.abort() // at once, and it hands over what was recorded
  }

  function finish(isWanted: boolean): void {
    if (wanted !== null) return
    wanted = isWanted
    const isAtLimit = state.get().phase === 'limit'
    change({ phase: 'finishing' })
    clearInterval(tick)
    stoppedAt = Math.min(stoppedAt, Date.now())
    if (!speech || !stopListening || isOver) {
      over()
      return
    }
    patience = setTimeout(() => {
      speech.abort() // also hands over what was recorded
      patience = setTimeout(over, ABORT_MS)
    }, STOP_MS)
    if (!isWanted) speech.abort()
    else if (!isAtLimit) speech.stop()
  }

  function count(): void {
    const elapsedMs = Math.min(VOICE_MAX_MS, Date.now() - (startedAt ?? Date.now()))
    change({ elapsedMs })
    if (elapsedMs < VOICE_MAX_MS) return
    clearInterval(tick)
    stoppedAt = Date.now()
    change({ phase: 'limit' })
    speech?.stop()
  }

  async function start(): Promise<void> {
    const earlier = last
    last = new Promise(resolve => {
      release = resolve
    })
    await earlier
    if (isSettled) return
    try {
      if (!speech) throw new Error('speech recognition unavailable')
      const isAllowed = await speech.requestPermission()
      if (isSettled) return
      if (!isAllowed) {
        void conclude(() => ({ reason: 'voice.micDenied' }))
        return
      }
      const stopHearing = speech.listen({
        audioStart(at) {
          startedAt = at ?? Date.now()
          if (wanted !== null) return
          change({ phase: 'recording' })
          tick = setInterval(count, TICK_MS)
        },
        result(transcript, isFinal) {
          if (isFinal) segments.push(transcript.trim() ? transcript : interim) // some phones end without a word
          interim = isFinal ? '' : transcript
        },
        audioEnd(uri, at) {
          if (startedAt === null) return
          file ??= uri // it may be told a second time, without the file
          stoppedAt = Math.min(stoppedAt, at ?? Date.now())
          clearInterval(tick)
        },
        error(code) {
          hasFailed = true
          logger.info('voice recognizer', { error: code })
        },
        end() {
          const isEarlierRun = startedAt === null && wanted === null && !hasFailed
          if (!isEarlierRun) over()
        },
      })
      const stopWatching = onAppState(appState => {
        if (appState !== 'active') leave()
      })
      stopListening = () => {
        stopHearing()
        stopWatching()
      }
      speech.start({ locale: dictationLang(currentLanguage()), continuous: true, record: true })
    } catch (error) {
      logger.warn('voice recording failed to start', { message: (error as Error).message })
      void conclude(() => ({ reason: 'voice.failed' }))
    }
  }
  void start()

  return {
    use: state.use,
    /** Only the first choice counts. */
    send: () => finish(true),
    cancel: () => finish(false),
  }
}

export type Recording = ReturnType<typeof startRecording>
