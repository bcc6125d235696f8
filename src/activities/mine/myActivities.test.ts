import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { initI18n } from '../../i18n/i18n'
import { getActivityLimits } from '../../nearby/days/dayLimits'
import { storage } from '../../platform/storage'
import { activitiesApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { MyActivities, MyActivity } from '../../services/records/myActivities'
import { runResets } from '../../services/resets'
import { setAuthSession } from '../../services/tokens'
import { subscribePopups } from '../../ui/popups'
import { createMyActivities } from './myActivities'
import { packOffline } from './offlineCopy'

const KEY = 'mevra.offline:me:activities'
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
const activity = (id: string, endsIn = 60) =>
  ({ id, expires_at: inMinutes(endsIn), lat: null, lng: null }) as MyActivity
const listOf = (created: MyActivity[], joined: MyActivity[] = []): MyActivities => ({
  created,
  joined,
  history: [],
  limits: { per_day: { '2026-05-01': created.length } },
})
const offline = new ApiError(0, 'network_error')
const signIn = (userId: string) =>
  setAuthSession({ userId, token: 'a', refreshToken: null, expiresAt: Date.now() + 60_000 })

const call = vi.spyOn(activitiesApi, 'mine')
let activities: ReturnType<typeof createMyActivities>
const shownIds = () => activities.get().mine?.created.map(({ id }) => id)

beforeAll(initI18n)
beforeEach(async () => {
  await storage.removeMany(await storage.keys())
  signIn('me')
  activities = createMyActivities('me')
})
afterEach(() => {
  call.mockReset()
  runResets()
  vi.useRealTimers()
})

/** The calls, each answered when the test says so. */
function heldCalls() {
  const calls: { resolve(reply: MyActivities): void; reject(error: unknown): void }[] = []
  call.mockImplementation(() => new Promise((resolve, reject) => calls.push({ resolve, reject })))
  return calls
}

test('neither an older list nor the saved copy covers the newest', async () => {
  call.mockResolvedValueOnce(listOf([activity('saved')]))
  await activities.load()
  const calls = heldCalls()
  const loads = [activities.load(), activities.load(), activities.load()]
  calls[2]!.resolve(listOf([activity('newest')]))
  await loads[2]
  calls[0]!.resolve(listOf([activity('oldest')]))
  calls[1]!.reject(offline)
  await Promise.all(loads)
  expect(shownIds()).toEqual(['newest'])
  expect(activities.get().savedAt).toBeNull()
})

test('without a connection the copy serves, without what has ended and what was given up', async () => {
  call.mockResolvedValueOnce(listOf([activity('short', 1), activity('left'), activity('long')]))
  await activities.load()
  const savedAt = activities.get().at
  call.mockRejectedValue(offline)
  await activities.settled(mine => ({ created: mine.created.filter(({ id }) => id !== 'left') }))
  vi.useFakeTimers({ now: savedAt + 120_000, toFake: ['Date'] })
  activities = createMyActivities('me')
  await activities.load()
  expect(shownIds()).toEqual(['long'])
  expect(activities.get()).toMatchObject({ savedAt, error: null })

  call.mockResolvedValue(listOf([activity('fresh')]))
  await activities.load()
  expect(activities.get()).toMatchObject({ savedAt: null })
})

test.each([
  ['is of another kind', { created: 'none' }],
  ['is nothing', null],
])('a copy that %s is none', async (_, value) => {
  await storage.set(KEY, packOffline(value, Date.now())!)
  call.mockRejectedValue(offline)
  await activities.load()
  expect(activities.get()).toMatchObject({ mine: null, error: expect.stringContaining('server') })
})

test('each failure of what the user has asked for is told, and leaves the list that is there', async () => {
  const told = vi.fn()
  const stop = subscribePopups(told)
  call.mockResolvedValueOnce(listOf([activity('a')]))
  await activities.load()
  call.mockRejectedValue(new ApiError(500, 'server_error'))
  for (const minute of [1, 2]) {
    vi.useFakeTimers({ now: Date.now() + minute * 60_000, toFake: ['Date'] })
    await activities.load()
    await activities.load(true)
  }
  stop()
  expect(told).toHaveBeenCalledTimes(2)
  expect(shownIds()).toEqual(['a'])
  expect(activities.get().at).toBe(Date.now()) // the days of what is shown count from today all the same
})

test('what arrives after a sign-out is neither kept nor counted', async () => {
  const calls = heldCalls()
  const loading = activities.load()
  setAuthSession(null)
  runResets()
  calls[0]!.resolve(listOf([activity('a')]))
  await loading
  signIn('next')
  await activities.settled(() => ({ created: [] }))
  expect(await storage.keys()).toEqual([])
  expect(getActivityLimits()).toBeNull()
  expect(call).toHaveBeenCalledTimes(1)
})

test('messages count for the rooms that are shown, until the server has counted them', async () => {
  call.mockResolvedValue(listOf([activity('a')], [activity('b')]))
  await activities.load()
  for (const room of ['a', 'b', 'b', 'elsewhere']) activities.countMessage(room)
  expect(activities.get().unread).toEqual({ a: 1, b: 2 })
  await activities.load()
  expect(activities.get().unread).toEqual({})
})

test('who steps down is told so also after a restart, for as long as somebody can take over', async () => {
  const hosted = (members: number) => {
    const participants = Array.from({ length: members }, (_, i) => ({ id: `member ${i}`, is_friend: false }))
    return listOf([{ ...activity('a'), participants }])
  }
  for (const settled of [listOf([]), hosted(0)]) {
    call.mockResolvedValue(hosted(1))
    await activities.load()
    activities.handOver('a')
    for (const [reply, isHandedOver] of [
      [hosted(1), true],
      [settled, false],
      [hosted(1), false], // they may host it again
    ] as const) {
      activities = createMyActivities('me')
      call.mockResolvedValueOnce(reply)
      await activities.load()
      expect(activities.get().handedOver.includes('a')).toBe(isHandedOver)
    }
  }
})
