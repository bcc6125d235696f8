import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { initI18n } from '../../i18n/i18n'
import { wishesApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { Wish } from '../../services/records/joining'
import { runResets } from '../../services/resets'
import { setAuthSession } from '../../services/tokens'
import { subscribePopups } from '../../ui/popups'
import { addWish, myWishes, reloadMyWishes, stopWish } from './myWishes'
import {
  demandFor,
  demandKey,
  friendWhen,
  liveWishes,
  remaining,
  topDemand,
  wishAudienceLine,
} from './wishRules'

vi.mock('expo-router', () => ({ useIsFocused: () => true }))

beforeAll(initI18n)
afterEach(() => {
  runResets()
  vi.restoreAllMocks()
})

const NOW = Date.UTC(2026, 5, 10, 12)
const wish = (activity_type: string, minutes = 60): Wish => ({
  activity_type,
  expires_at: new Date(NOW + minutes * 60_000).toISOString(),
  friends_told: 0,
})
const types = () => myWishes().map(({ activity_type }) => activity_type)

/** A call that is answered when the test says so. */
function held<T>() {
  let answer!: { resolve(value: T): void; reject(error: unknown): void }
  const promise = new Promise<T>((resolve, reject) => {
    answer = { resolve, reject }
  })
  return { promise, ...answer }
}

async function start(...wishes: Wish[]) {
  vi.spyOn(wishesApi, 'mine').mockResolvedValueOnce({ wishes })
  await reloadMyWishes()
}

test('a wish that can’t be stopped is there again, and the user hears of it', async () => {
  const told = vi.fn()
  const stop = subscribePopups(told)
  await start(wish('coffee'), wish('walk'))
  vi.spyOn(wishesApi, 'remove').mockRejectedValue(new ApiError(500, 'server_error'))
  stopWish('coffee')
  expect(types()).toEqual(['walk'])
  await vi.waitFor(() => expect(types()).toEqual(['walk', 'coffee']))
  expect(told).toHaveBeenCalled()
  stop()
})

test('lists that were asked for before, or while, a wish is stopped don’t bring it back', async () => {
  await start(wish('coffee'))
  const before = held<{ wishes: Wish[] }>()
  const meanwhile = held<{ wishes: Wish[] }>()
  const removal = held<null>()
  vi.spyOn(wishesApi, 'mine').mockReturnValueOnce(before.promise).mockReturnValueOnce(meanwhile.promise)
  vi.spyOn(wishesApi, 'remove').mockReturnValue(removal.promise)
  const loads = [reloadMyWishes()]
  stopWish('coffee')
  loads.push(reloadMyWishes())
  removal.resolve(null)
  before.resolve({ wishes: [wish('coffee')] })
  meanwhile.resolve({ wishes: [wish('coffee'), wish('walk')] })
  await Promise.all(loads)
  expect(types()).toEqual(['walk'])
})

test('a wish that follows one just stopped is neither hidden with it nor replaced by it', async () => {
  await start(wish('coffee', 5))
  const removal = held<null>()
  vi.spyOn(wishesApi, 'remove').mockReturnValue(removal.promise)
  stopWish('coffee')
  vi.spyOn(wishesApi, 'create').mockResolvedValueOnce(wish('coffee', 90))
  await addWish({ activity_type: 'coffee', duration: '2h', audience: 'self', lat: 0, lng: 0 })
  await start(wish('coffee', 90))
  removal.reject(new ApiError(500, 'server_error'))
  await expect(removal.promise).rejects.toThrow()
  expect(myWishes()).toEqual([wish('coffee', 90)])
})

test('a new wish takes the place of the last one; another user’s is never shown', async () => {
  await start(wish('coffee', 5))
  vi.spyOn(wishesApi, 'create').mockResolvedValueOnce(wish('coffee', 90))
  await addWish({ activity_type: 'coffee', duration: '2h', audience: 'self', lat: 0, lng: 0 })
  expect(myWishes()).toEqual([wish('coffee', 90)])

  const late = held<Wish>()
  vi.spyOn(wishesApi, 'create').mockReturnValueOnce(late.promise)
  const adding = addWish({ activity_type: 'walk', duration: '1h', audience: 'self', lat: 0, lng: 0 })
  runResets()
  setAuthSession({ userId: 'next', token: 't', refreshToken: null, expiresAt: 0 })
  late.resolve(wish('walk'))
  await adding
  expect(types()).toEqual([])
})

test('what is live, the first to end leading', () => {
  const list = [wish('walk', 90), wish('gone', 0), wish('coffee', 5), { ...wish('odd'), expires_at: 'soon' }]
  expect(liveWishes(list, NOW).map(({ activity_type }) => activity_type)).toEqual(['coffee', 'walk'])
})

test('time left, for oneself and for friends', () => {
  const in_ = (seconds: number) => new Date(NOW + seconds * 1000).toISOString()
  expect(remaining(in_(59 * 60), NOW)).toEqual({ kind: 'minutes', minutes: 59 })
  expect(remaining(in_(59 * 60 + 1), NOW).kind).toBe('until')
  expect([1800, 1801, 3601, 7201].map(seconds => friendWhen(in_(seconds), NOW))).toEqual([
    'within30',
    'within60',
    'within120',
    'today',
  ])
})

test.each([
  [{ friends_told: 0 }, { kind: 'none' }],
  [{ friends_told: 2 }, { kind: 'friends', count: 2 }],
  [
    { friends_told: 2, group_name: 'Coffee' },
    { kind: 'group', name: 'Coffee' },
  ],
  [{ friends_told: 0, group_name: 'Coffee' }, { kind: 'none' }],
  [{ friends_told: 2, audience: 'self' as const }, { kind: 'none' }],
  [{ friends_told: 0, audience: 'public' as const }, { kind: 'public' }],
])('who knows of %o', (told, line) => {
  expect(wishAudienceLine(told)).toEqual(line)
})

test('demand hides single people and exact places', () => {
  const counts = [
    { activity_type: 'coffee', count: 3 },
    { activity_type: 'walk', count: 1 },
    { activity_type: 'beer', count: 3 },
    { activity_type: 'hike', count: 2 },
  ]
  expect(topDemand(counts, 2).map(({ activity_type }) => activity_type)).toEqual(['beer', 'coffee'])
  expect([demandFor(counts, 'walk'), demandFor(counts, 'hike'), demandFor(counts, null)]).toEqual([0, 2, 0])
  expect([demandKey({ lat: 32.0013703, lng: 34.7327201 }), demandKey({ lat: 31.995, lng: 34.735 })]).toEqual([
    '32,34.73',
    '32,34.74',
  ])
})
