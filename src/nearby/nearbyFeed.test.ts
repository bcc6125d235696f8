import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { initI18n } from '../i18n/i18n'
import type { LocationResult } from '../location/position'
import { api } from '../services/api'
import { ApiError } from '../services/client'
import type { Intent, NearbyReply } from '../services/records/activities'
import { runResets } from '../services/resets'
import { setAuthSession } from '../services/tokens'
import { subscribePopups } from '../ui/popups'
import { getActivityLimits } from './days/dayLimits'
import type { DayPos } from './days/startTimes'
import { createNearbyFeed } from './nearbyFeed'

vi.mock('expo-router', () => ({ useIsFocused: () => true }))

beforeAll(initI18n)
afterEach(() => {
  runResets()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const listOf = (id: string): NearbyReply => ({ intents: [{ id } as Intent] })
const feed = () => createNearbyFeed(async () => ({ coords: { lat: 32, lng: 34.7 }, source: 'device' }))
const ids = ({ get }: ReturnType<typeof feed>) => get().answer?.intents.map(({ id }) => id)

/** The calls, each answered when the test says so. */
function heldCalls() {
  const calls: { resolve(reply: NearbyReply): void; reject(error: unknown): void }[] = []
  vi.spyOn(api, 'nearbyIntents').mockImplementation(
    () => new Promise((resolve, reject) => calls.push({ resolve, reject })),
  )
  return calls
}

test('the answer to an older question changes nothing, be it a list or a failure', async () => {
  const calls = heldCalls()
  const nearby = feed()
  const loading = nearby.load()
  await vi.waitFor(() => expect(calls).toHaveLength(1))
  const tomorrow = nearby.choose({ day: 1 })
  const friends = nearby.choose({ friends: 'all' })
  const again = nearby.load()
  await vi.waitFor(() => expect(calls).toHaveLength(4))
  calls[2]!.resolve(listOf('older'))
  await friends
  expect(nearby.get().isUpdating).toBe(true)
  calls[3]!.resolve(listOf('newest'))
  await again
  calls[0]!.resolve(listOf('oldest'))
  calls[1]!.reject(new ApiError(500, 'server_error'))
  await Promise.all([loading, tomorrow])
  expect(ids(nearby)).toEqual(['newest'])
  expect(nearby.get()).toMatchObject({ error: null, isUpdating: false })
})

test('a position that took long to find doesn’t replace the one that a later look has found', async () => {
  const call = vi.spyOn(api, 'nearbyIntents').mockResolvedValue(listOf('here'))
  const found: ((place: LocationResult) => void)[] = []
  const nearby = createNearbyFeed(() => new Promise(resolve => found.push(resolve)))
  const loads = [nearby.load(), nearby.load()]
  found[1]!({ coords: { lat: 32, lng: 34.7 }, source: 'device' })
  await loads[1]
  found[0]!({ coords: { lat: 52, lng: 13 }, source: 'ip' })
  await loads[0]
  expect(nearby.get().place?.source).toBe('device')
  expect(call).toHaveBeenCalledTimes(1)
})

test.each<[string, DayPos, number, DayPos, boolean]>([
  ['yesterday’s "Tomorrow" is today', 1, 1, 0, true],
  ['a day farther ahead comes closer', 3, 1, 2, true],
  ['a day that is over gives way to today', 1, 2, 0, false],
  ['"Today" is another day', 0, 1, 0, false],
  ['"Now" stays now', 'now', 1, 'now', false],
])('after a night: %s', async (_, chosen, nights, day, isSameList) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 10, 23) })
  const call = vi.spyOn(api, 'nearbyIntents').mockResolvedValue(listOf('evening'))
  const nearby = feed()
  await nearby.load()
  await nearby.choose({ day: chosen })
  const asked = call.mock.lastCall![0].day_from
  vi.setSystemTime(new Date(2026, 5, 10 + nights, 0, 30))
  call.mockRejectedValueOnce(new ApiError(0, 'network_error'))
  const loaded = nearby.load(true)
  expect(nearby.get().day).toBe(day) // before the position is found
  await loaded
  expect(ids(nearby)).toEqual(isSameList ? ['evening'] : undefined) // the list of a day that is over is no other day's
  expect(nearby.get().error === null).toBe(isSameList)
  await nearby.load(true)
  expect(call.mock.lastCall![0].day_from === asked).toBe(isSameList)
})

test('news that come right after midnight are asked for of the day that was chosen', async () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 23) })
  const call = vi.spyOn(api, 'nearbyIntents').mockResolvedValue(listOf('evening'))
  const nearby = feed()
  await nearby.load()
  await nearby.choose({ day: 1 })
  nearby.refetchSoon()
  vi.setSystemTime(new Date(2026, 5, 11, 0, 30))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(call).toHaveBeenCalledTimes(3)
  expect(call.mock.calls[2]![0].day_from).toBe(call.mock.calls[1]![0].day_from)
})

test('a failure is told to whoever has asked, and leaves a list only for the day that was asked for', async () => {
  const told = vi.fn()
  const stop = subscribePopups(told)
  const call = vi.spyOn(api, 'nearbyIntents').mockResolvedValueOnce(listOf('today'))
  const later = vi.spyOn(Date, 'now').mockReturnValue(0)
  const nearby = feed()
  await nearby.load()
  call.mockRejectedValue(new ApiError(500, 'server_error'))
  for (const minute of [1, 2]) {
    later.mockReturnValue(minute * 60_000)
    await nearby.load()
    expect(told).toHaveBeenCalledTimes(minute)
  }
  later.mockReturnValue(3 * 60_000)
  await nearby.load(true)
  expect(told).toHaveBeenCalledTimes(2)
  expect(ids(nearby)).toEqual(['today'])
  await nearby.choose({ day: 1 })
  expect(told).toHaveBeenCalledTimes(3)
  expect(nearby.get().answer).toBeNull()
  expect(nearby.get().error).not.toBeNull()
  stop()
})

test('an answer that comes after a sign-out sets no limits for the next user', async () => {
  setAuthSession({ userId: 'me', token: 't', refreshToken: 'r', expiresAt: Date.now() + 60_000 })
  const calls = heldCalls()
  const loading = feed().load()
  await vi.waitFor(() => expect(calls).toHaveLength(1))
  setAuthSession(null)
  calls[0]!.resolve({ ...listOf('late'), activity_limits: { per_day: { '2026-06-10': 5 } } })
  await loading
  expect(getActivityLimits()).toBeNull()
})
