import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { blobAt, keepBlob } from '../../platform/blobs'
import { loadFileSystem } from '../../platform/files'
import * as ownModules from '../../platform/ownModules'
import { loadSpeech } from '../../platform/speech'
import { setAuthSession } from '../../services/tokens'
import { type Recording, type RecordingResult, startRecording } from './recording'

vi.mock('../../platform/log')

const ended = vi.fn<(result: RecordingResult) => void>()
const heard = (words: string, isFinal = true) => __platform.emit('speech', 'result', words, isFinal)
const asked = () => __platform.calls.filter(call => call.facility === 'speech').map(call => call.op)
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  ended.mockClear()
  __platform.calls = []
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  __platform.set('speech', { granted: true })
})

async function record(ms: number): Promise<Recording> {
  const recording = startRecording(ended)
  await pass(0)
  await pass(ms)
  return recording
}

test.each([
  ['what was said', 700, () => heard(' Hello '), { durationMs: 700, transcript: 'Hello' }],
  [
    'what was not yet understood for good',
    5000,
    () => {
      heard('Hello')
      heard('on my way', false)
      heard('')
    },
    { durationMs: 5000, transcript: 'Hello on my way' },
  ],
  ['a slip', 699, () => heard('Hello'), 'voice.tooShort'],
  ['nothing but noise', 9000, () => heard(' '), 'voice.notUnderstood'],
])('%s', async (_, ms, speak, expected) => {
  const recording = await record(ms)
  speak()
  recording.send()
  recording.cancel() // too late
  await pass(0)
  const result =
    typeof expected === 'string'
      ? { reason: expected }
      : { clip: { uri: expect.any(String), mimeType: 'audio/mp4', temp: true, ...expected } }
  expect(ended.mock.calls).toEqual([[result]])
})

test('after 30 seconds it waits for the user, and has no second more', async () => {
  const recording = await record(31_000)
  expect(asked()).toEqual(['start', 'stop'])
  heard('Hello')
  await pass(60_000)
  expect(ended).not.toHaveBeenCalled()
  recording.send()
  await pass(0)
  expect(ended.mock.calls).toMatchObject([[{ clip: { durationMs: 30_000 } }]])
})

test('behind the app nothing is recorded, and what was said before waits for the user', async () => {
  const recording = await record(2000)
  heard('Hello', false)
  __platform.set('appState', { state: 'background' })
  await pass(60_000)
  expect(asked()).toEqual(['start', 'abort'])
  expect(ended).not.toHaveBeenCalled()
  __platform.set('appState', { state: 'active' })
  recording.send()
  await pass(0)
  expect(ended.mock.calls).toMatchObject([[{ clip: { durationMs: 2000, transcript: 'Hello' } }]])
})

test('a recognition that never ends loses nothing that was said', async () => {
  const recording = await record(29_000)
  heard('Hello', false)
  vi.spyOn(loadSpeech()!, 'stop').mockImplementation(() => undefined)
  recording.send()
  await pass(3900)
  expect(ended).not.toHaveBeenCalled()
  await pass(200)
  expect(ended.mock.calls).toMatchObject([[{ clip: { durationMs: 29_000, transcript: 'Hello' } }]])
})

test('one that is deleted leaves no file, and the next one waits for the microphone', async () => {
  const files: string[] = []
  loadSpeech()!.listen({ audioEnd: uri => void files.push(uri!) })
  const first = await record(2000)
  first.cancel()
  const second = startRecording(ended)
  await pass(0)
  expect(ended.mock.calls).toEqual([[null]])
  expect(asked()).toEqual(['start', 'abort', 'start'])
  expect(files.map(blobAt)).toEqual([undefined])
  second.cancel()
  await pass(0)
})

test('without the permission nothing is recorded, nor after the screen has gone', async () => {
  startRecording(ended).cancel()
  await pass(0)
  __platform.set('speech', { granted: false })
  await record(0)
  expect(ended.mock.calls).toEqual([[null], [{ reason: 'voice.micDenied' }]])
  expect(asked()).toEqual([])
})

test('a sign-out while it is made smaller leaves nothing of it', async () => {
  setAuthSession({ userId: 'a', token: 't', refreshToken: null, expiresAt: 0 })
  const small = keepBlob(new Blob(['small']))
  const compressToM4a = () => new Promise<string>(done => setTimeout(done, 300, small))
  vi.spyOn(ownModules, 'loadAudioCompress').mockReturnValue({ compressToM4a })
  const recording = await record(2000)
  heard('Hello')
  recording.send()
  await pass(100)
  setAuthSession(null)
  const move = vi.spyOn(loadFileSystem()!, 'move')
  await pass(300)
  expect(ended.mock.calls).toEqual([[null]])
  expect(blobAt(move.mock.results[0]!.value)).toBeUndefined()
})
