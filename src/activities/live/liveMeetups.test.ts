import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../../platform/storage'
import { activitiesApi } from '../../services/api'
import type { MyActivities, MyActivity } from '../../services/records/myActivities'
import { getLiveModal, setLiveModal } from '../../shell/realtime/liveModal'
import { tellComeback } from '../../ui/comeback'
import { parseAutoOpened } from './autoOpened'
import { createLiveMeetups } from './liveMeetups'

vi.mock('../../platform/log')

const HOUR = 60 * 60_000
const NOW = Date.parse('2026-05-01T12:00:00Z')
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

const activity = (id: string, others: string[], live = true) =>
  ({ id, live, owner: { id: 'me' }, participants: others.map(other => ({ id: other })) }) as MyActivity
const listOf = (...created: MyActivity[]) =>
  ({ created, joined: [] as MyActivity[], limits: { per_day: {} } }) as MyActivities

const mine = vi.spyOn(activitiesApi, 'mine')
let meetups: ReturnType<typeof createLiveMeetups>
let stop = () => {}

function start() {
  stop()
  meetups = createLiveMeetups('me')
  stop = meetups.start()
}
async function look() {
  meetups.look()
  await settle()
  meetups.openNext()
  return getLiveModal()
}

beforeEach(async () => {
  vi.useFakeTimers({ now: NOW })
  await storage.removeMany(await storage.keys())
  setLiveModal(null)
  mine.mockReset()
  start()
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

test('the map opens by itself once for each activity with others in it, one after the other', async () => {
  mine.mockResolvedValue(
    listOf(
      activity('alone', []),
      activity('later', ['ben'], false),
      activity('a', ['ben']),
      activity('b', ['cat']),
    ),
  )
  expect([await look(), await look()]).toEqual(['a', 'a'])
  setLiveModal(null)
  expect(await look()).toBe('b')
  setLiveModal(null)
  expect(await look()).toBeNull()
  start() // as after a restart
  expect(await look()).toBeNull()
})

test('what the server no longer lists is closed, but not by a list that was asked for before it was opened', async () => {
  let arrive = (_: MyActivities) => {}
  mine.mockReturnValueOnce(
    new Promise(resolve => {
      arrive = resolve
    }),
  )
  meetups.look()
  await settle()
  setLiveModal('new')
  arrive(listOf())
  await settle()
  expect(getLiveModal()).toBe('new')

  mine.mockRejectedValueOnce(new Error('offline'))
  expect(await look()).toBe('new')
  mine.mockResolvedValue(listOf())
  expect(await look()).toBeNull()
})

test('the list is read every minute, and when the app comes back, though not each time', async () => {
  mine.mockRejectedValueOnce(new Error('offline')).mockResolvedValue(listOf())
  const comeBack = () => {
    tellComeback()
    return settle()
  }
  await comeBack()
  await comeBack()
  await comeBack()
  expect(mine).toHaveBeenCalledTimes(2)
  await settle(15_000)
  await comeBack()
  expect(mine).toHaveBeenCalledTimes(3)
  await settle(45_000)
  expect(mine).toHaveBeenCalledTimes(4)
})

test.each<[string, string | null, string[]]>([
  ['nothing', null, []],
  ['no JSON', '{"a":', []],
  ['a list', `[${NOW}]`, []],
  ['a text', '"abc"', []],
  [
    'old, from the future, and no time at all',
    `{"a":${NOW - 48 * HOUR},"b":${NOW + 1},"c":"1","d":${NOW}}`,
    ['d'],
  ],
])('what the phone remembers: %s', (_, text, ids) => {
  expect(Object.keys(parseAutoOpened(text, NOW))).toEqual(ids)
})

test('of many it remembers the fifty newest', () => {
  const many = Object.fromEntries(Array.from({ length: 60 }, (_, i) => [`id${i}`, NOW - 60 + i]))
  const kept = Object.keys(parseAutoOpened(JSON.stringify(many), NOW))
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([50, 'id59', 'id10'])
})
