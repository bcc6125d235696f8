import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fix } from '../../platform/location'
import type { JoinRequest } from '../../services/records/joining'
import { createGpsLifecycle } from './gpsLifecycle'

vi.mock('../../platform/log')

const MINUTE = 60_000
const NOON = Date.parse('2026-05-01T12:00:00Z')
const SPOT = { lat: 32, lng: 34.8, expiresAt: NOON + 60 * MINUTE }
const phone = globalThis.__platform

const accepted = (intent_id: string, minutes: number) =>
  ({
    intent_id,
    status: 'accepted',
    expires_at: new Date(NOON + (minutes + 12 * 60) * MINUTE).toISOString(),
  }) as JoinRequest
const fixAt = (lat: number, timestamp: number | null = null): Fix => ({
  lat,
  lng: SPOT.lng,
  accuracy: 10,
  timestamp,
  mocked: false,
})
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const watching = () => {
  const ops = phone.calls.filter(({ facility }) => facility === 'location').map(({ op }) => op)
  return ops.at(-1) === 'watch'
}

let gps: ReturnType<typeof createGpsLifecycle>
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  phone.calls.length = 0
  phone.set('appState', { state: 'active' })
  phone.set('location', {
    permission: { granted: true, canAskAgain: true, answer: true },
    fix: fixAt(33),
  })
  gps = createGpsLifecycle()
  stop = gps.start()
})
afterEach(async () => {
  stop()
  await settle()
  vi.useRealTimers()
})

test('the GPS follows a meetup while the app is looked at, and rests on arrival', async () => {
  await settle()
  expect(watching()).toBe(false)
  gps.follow([accepted('a', 60)], { a: SPOT })
  await settle()
  expect(watching()).toBe(true)

  phone.set('appState', { state: 'background' })
  await settle()
  expect(watching()).toBe(false)
  phone.set('appState', { state: 'active' })
  await settle(1000)
  expect(watching()).toBe(true)

  phone.set('location', { fix: fixAt(SPOT.lat) })
  await settle(1000)
  phone.set('location', { fix: fixAt(SPOT.lat) })
  await settle()
  expect([gps.get().phase, watching()]).toEqual(['arrived', false])
})

test('one fix is one proof, however often it is looked at', async () => {
  phone.set('location', { fix: fixAt(SPOT.lat, NOON) })
  gps.follow([accepted('a', 60)], { a: SPOT })
  await settle()
  expect(gps.get().nearCount).toBe(1)
  for (const seconds of [0, 20, 20]) {
    await settle(seconds * 1000) // the last time the phone is asked, and has nothing newer
    expect((await gps.locate()).source).toBe('device')
  }
  expect([gps.get().phase, gps.get().nearCount]).toEqual(['en_route', 1])
})

test('who has arrived and gone on is found where they are now', async () => {
  gps.follow([accepted('a', 600)], { a: SPOT })
  phone.set('location', { fix: fixAt(SPOT.lat) })
  await settle(1000)
  phone.set('location', { fix: fixAt(SPOT.lat) })
  await settle()
  expect(gps.get().phase).toBe('arrived')

  phone.set('location', { fix: fixAt(33) })
  await settle(59_000)
  expect((await gps.locate()).coords.lat).toBe(SPOT.lat)
  await settle(2000)
  expect((await gps.locate()).coords.lat).toBe(33)
})

test('when one meetup ends the next is followed', async () => {
  gps.follow([accepted('late', 300), accepted('early', 60)], { late: SPOT, early: SPOT })
  expect(gps.get().meetup?.intentId).toBe('early')
  await settle(91 * MINUTE)
  expect([gps.get().phase, gps.get().meetup?.intentId]).toEqual(['en_route', 'late'])
})
