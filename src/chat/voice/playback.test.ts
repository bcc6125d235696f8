import { beforeEach, expect, test, vi } from 'vitest'
import { type Audio, loadAudio } from '../../platform/audio'
import { voiceSource } from '../../services/media'
import { type PlayedMessage, toggleVoice } from './playback'

vi.mock('../../platform/log')
vi.mock('../../platform/audio')
vi.mock('../../services/media')

const heard: string[] = []
const failed = vi.fn()
const play = (messageId: string) => toggleVoice({ roomId: 'room', messageId } as PlayedMessage, failed)
let tell: Parameters<Audio['player']>[1]

beforeEach(() => {
  heard.length = 0
  vi.mocked(voiceSource).mockImplementation(async (_, id) => ({ uri: id, headers: {} }))
  vi.mocked(loadAudio).mockReturnValue({
    prepare: async () => undefined,
    player(source, progress) {
      const { uri } = source as { uri: string }
      tell = progress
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
  tell?.(2000, true)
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
