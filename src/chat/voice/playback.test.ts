import { beforeEach, expect, test, vi } from 'vitest'
import { type AudioEvents, loadAudio } from '../../platform/audio'
import { voiceSource } from '../../services/media'
import { type PlayedMessage, pauseVoice, toggleVoice } from './playback'

vi.mock('../../platform/log')
vi.mock('../../platform/audio')
vi.mock('../../services/media')

const heard: string[] = []
const failed = vi.fn()
const play = (messageId: string) => toggleVoice({ roomId: 'room', messageId } as PlayedMessage, failed)
let tell: AudioEvents = {}

beforeEach(() => {
  pauseVoice()
  heard.length = 0
  vi.mocked(voiceSource).mockImplementation(async (_, id) => ({ uri: id, headers: {} }))
  vi.mocked(loadAudio).mockReturnValue({
    prepare: async () => undefined,
    player(source, events = {}) {
      const { uri } = source as { uri: string }
      tell = events
      return {
        play: () => void heard.push(`${uri} plays`),
        pause: () => void heard.push(`${uri} pauses`),
        seek: async ms => void heard.push(`${uri} from ${ms}`),
        release: () => void heard.push(`${uri} is freed`),
      }
    },
  })
})

test('one plays at a time, also when it was chosen while another one was still being fetched', async () => {
  let arrive = () => {}
  const late = new Promise<void>(resolve => {
    arrive = resolve
  })
  vi.mocked(voiceSource).mockImplementationOnce(async () => {
    await late
    return { uri: 'a', headers: {} }
  })
  const first = play('a')
  await play('b')
  arrive()
  await first
  expect(heard).toEqual(['b plays'])

  await play('a')
  expect(heard.splice(0)).toEqual(['b plays', 'b pauses', 'a plays'])
  tell.progress?.(2000, true)
  await play('a')
  expect(heard).toEqual(['a pauses', 'a from 0', 'a plays'])
  await play('a')
  expect(heard.at(-1)).toBe('a pauses')
})

test('what can’t be fetched is said, and can be tried again', async () => {
  vi.mocked(voiceSource).mockRejectedValueOnce(new Error('offline'))
  await play('c')
  expect(failed).toHaveBeenCalledTimes(1)
  await play('c')
  expect(heard).toEqual(['c plays'])
})

test('what another app has silenced goes on with one press, or by itself; behind the app it stays silent', async () => {
  await play('d')
  tell.silenced?.(true)
  await play('d')
  expect(heard.splice(0)).toEqual(['d plays', 'd pauses', 'd plays'])

  tell.silenced?.(true)
  tell.silenced?.(false)
  await play('d')
  expect(heard.splice(0)).toEqual(['d pauses'])

  await play('d')
  tell.silenced?.(true) // the phone does so first, and would go on at the return
  __platform.set('appState', { state: 'background' })
  __platform.set('appState', { state: 'active' })
  expect(heard).toEqual(['d plays', 'd pauses'])
})

test('of many that were played the one that was heard longest ago gives its player back', async () => {
  const ids = Array.from({ length: 8 }, (_, n) => `many ${n}`)
  for (const id of [...ids, ids[0]!]) await play(id)
  heard.length = 0
  await play('another')
  expect(heard.filter(line => line.startsWith('many'))).toEqual(['many 0 pauses', 'many 1 is freed'])
})
