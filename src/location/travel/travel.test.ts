import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { routesApi } from '../../services/api'
import type { Point, TravelMode } from '../../services/records/common'
import type { TravelRoute } from '../../services/records/places'
import { formatCoords, isValidNavTarget, navigationUrls } from './navigation'
import { createRoutes } from './useDrivingRoutes'
import { createTravelModes } from './useTravelModes'

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-05-01T12:00:00Z') })
})
afterEach(() => vi.useRealTimers())

const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/** A call whose replies the test holds back. */
function held<T>() {
  const calls: { resolve(value: T): void; reject(error: Error): void }[] = []
  return { calls, call: () => new Promise<T>((resolve, reject) => calls.push({ resolve, reject })) }
}

test.each<[string, unknown, boolean]>([
  ['a place', { lat: 32.1, lng: 34.8 }, true],
  ['on the equator', { lat: 0, lng: 34.8 }, true],
  ['never set', { lat: 0, lng: 0 }, false],
  ['beyond the pole', { lat: 91, lng: 34.8 }, false],
  ['half of one', { lat: 32.1 }, false],
  ['texts', { lat: '32.1', lng: '34.8' }, false],
  ['none', null, false],
])('a target for navigation: %s', (_, target, expected) => {
  expect(isValidNavTarget(target)).toBe(expected)
  if (!expected) expect(() => navigationUrls('waze', target as Point)).toThrow('invalid navigation target')
})

test.each([
  [{ lat: 32.1, lng: 34.8 }, '32.1,34.8'],
  [{ lat: 30, lng: -0.0000001 }, '30,0'],
  [{ lat: -1.23456789, lng: 100 }, '-1.234568,100'],
])('coordinates in plain digits: %o', (point, text) => {
  expect(formatCoords(point)).toBe(text)
})

const at = (metres: number) => ({ userId: 'me', position: { lat: 32 + metres / 111_195, lng: 34.8 } })
const route = (duration_s: number): TravelRoute => ({ coordinates: [], distance_m: 1, duration_s })

test('a route is asked for again after 150 m or three minutes', async () => {
  const ask = vi.spyOn(routesApi, 'route').mockResolvedValue(route(60))
  const routes = createRoutes('a')
  const asked = async (metres: number, afterMs: number) => {
    ask.mockClear()
    await settle(afterMs)
    routes.follow([at(metres)], {})
    await settle()
    return ask.mock.calls.length
  }
  expect(await asked(0, 0)).toBe(1)
  expect(await asked(100, 120_000)).toBe(0)
  expect(await asked(100, 120_000)).toBe(0) // nobody has moved
  expect(await asked(110, 0)).toBe(1)
  expect(await asked(270, 0)).toBe(1)
})

test('a route without an answer is asked for again after a comeback, also of whoever stands still', async () => {
  const ask = vi
    .spyOn(routesApi, 'route')
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue(route(60))
  ask.mockClear()
  const routes = createRoutes('a')
  const follow = async () => {
    routes.follow([at(0)], {})
    await settle()
    return [ask.mock.calls.length, routes.get().me?.duration_s]
  }
  expect(await follow()).toEqual([1, undefined])
  expect(await follow()).toEqual([1, undefined])
  routes.forgetMissing()
  expect(await follow()).toEqual([2, 60])
  routes.forgetMissing()
  expect(await follow()).toEqual([2, 60])
})

test('a route for another way of travelling is never shown as this one’s', async () => {
  const { calls, call } = held<TravelRoute>()
  const ask = vi.spyOn(routesApi, 'route').mockImplementation(call)
  const routes = createRoutes('a')
  const travel = (mode: TravelMode) => routes.follow([at(0)], { me: mode })
  travel('driving')
  travel('walking')
  expect(ask.mock.calls.map(([, , mode]) => mode)).toEqual(['driving', 'walking'])
  calls[1]!.resolve(route(900))
  await settle()
  calls[0]!.resolve(route(60))
  await settle()
  expect(routes.get().me).toMatchObject({ mode: 'walking', duration_s: 900 })

  travel('cycling')
  calls[2]!.reject(new Error('offline'))
  await settle()
  expect(routes.get()).toEqual({})
})

test('a choice of travel mode outlives every list that was asked for before it was sent', async () => {
  const lists = held<{ modes: Record<string, TravelMode> }>()
  const sends = held<null>()
  vi.spyOn(routesApi, 'modes').mockImplementation(lists.call)
  const send = vi.spyOn(routesApi, 'setMode').mockImplementation(sends.call)
  const travel = createTravelModes('a')
  const stop = travel.start()
  travel.choose('me', 'cycling')
  travel.choose('me', 'walking')
  lists.calls[0]!.resolve({ modes: { me: 'driving', you: 'cycling' } })
  await settle(60_000) // time for the next list, while the choice is still on its way
  expect(travel.get()).toEqual({ me: 'walking', you: 'cycling' })

  sends.calls[0]!.resolve(null)
  await settle()
  expect(send.mock.calls.map(([, mode]) => mode)).toEqual(['cycling', 'walking'])
  lists.calls[1]!.resolve({ modes: { me: 'cycling', you: 'driving' } })
  sends.calls[1]!.resolve(null)
  await settle(60_000)
  expect(travel.get()).toEqual({ me: 'walking', you: 'driving' })
  lists.calls[2]!.resolve({ modes: { me: 'driving' } }) // as chosen on another phone
  await settle()
  expect(travel.get()).toEqual({ me: 'driving' })
  stop()
})
