import { expect, test } from 'vitest'
import type { JoinRequest } from '../../services/records/joining'
import {
  deriveMeetup,
  type GpsMeetup,
  type GpsState,
  gpsReducer,
  initialGpsState,
  nextDeadline,
  samplingFor,
} from './gpsPhases'

const HOUR = 3_600_000
const NOON = Date.parse('2026-05-01T12:00:00Z')
const SPOT = { lat: 32, lng: 34.8, expiresAt: NOON + HOUR }
const meetup: GpsMeetup = { intentId: 'a', spot: SPOT, endsAt: NOON + HOUR }

/** `metres` north of the spot, on the Earth that arrivals are measured on. */
const away = (metres: number) => ({ lat: SPOT.lat + ((metres / 6371008.8) * 180) / Math.PI, lng: SPOT.lng })
const follow = (next: GpsMeetup | null, from: GpsState = initialGpsState(NOON), now = NOON) =>
  gpsReducer(from, { type: 'meetup', meetup: next, now })

test.each<[string, [metres: number, accuracyM: number | null][], string]>([
  [
    'two near ones in a row',
    [
      [60, 20],
      [10, null],
    ],
    'arrived',
  ],
  [
    'a rough one between them proves nothing',
    [
      [60, 20],
      [10, 200],
      [70, null],
    ],
    'arrived',
  ],
  [
    'one who passes by',
    [
      [60, 20],
      [80, 20],
      [60, 20],
    ],
    'en_route',
  ],
  [
    'at the very edge',
    [
      [74.999, 100],
      [74.999, 100],
    ],
    'arrived',
  ],
  [
    'an accuracy that is no number',
    [
      [10, Number.NaN],
      [10, Number.NaN],
    ],
    'en_route',
  ],
])('arrival: %s', (_, fixes, phase) => {
  const state = fixes.reduce(
    (state, [metres, accuracyM]) =>
      gpsReducer(state, { type: 'fix', coords: away(metres), accuracyM, now: NOON }),
    follow(meetup),
  )
  expect(state.phase).toBe(phase)
})

test('the GPS watches only for somebody who has a place to arrive at', () => {
  expect(samplingFor(initialGpsState(NOON)).mode).toBe('on_demand')
  const lost = follow({ ...meetup, spot: null })
  expect(samplingFor(lost).mode).toBe('on_demand')
  const told = follow(meetup, lost)
  expect([told.phase, samplingFor(told).mode]).toEqual(['en_route', 'watch'])
  expect(follow({ ...meetup }, told)).toBe(told)
})

test('a meetup is followed for half an hour past its end, then done for a moment', () => {
  const there: GpsState = { ...follow(meetup), phase: 'arrived' }
  const over = NOON + 1.5 * HOUR
  expect(nextDeadline(there)).toBe(over)
  expect(gpsReducer(there, { type: 'tick', now: over - 1 })).toBe(there)
  const done = gpsReducer(there, { type: 'tick', now: over })
  expect([done.phase, done.meetup]).toEqual(['completed', null])
  expect(gpsReducer(done, { type: 'tick', now: over + 2999 })).toBe(done)
  expect(gpsReducer(done, { type: 'tick', now: over + 3000 }).phase).toBe('browsing')
  expect(follow({ ...meetup, intentId: 'b', endsAt: over + 1 }, done, over).phase).toBe('en_route')
})

test('the meetup to follow is the accepted one that ends first and is not over', () => {
  const request = (intent_id: string, endsIn: number, status = 'accepted') =>
    ({ intent_id, status, expires_at: new Date(NOON + endsIn + 12 * HOUR).toISOString() }) as JoinRequest
  const all = [
    request('over', -HOUR),
    request('asked', HOUR / 2, 'pending'),
    request('late', 2 * HOUR),
    request('first', HOUR),
    request('as early', HOUR),
    { ...request('unreadable', HOUR), expires_at: 'soon' },
  ]
  const spots: Record<string, typeof SPOT> = { first: SPOT }
  expect(deriveMeetup(all, id => spots[id], NOON)).toEqual({ ...meetup, intentId: 'first' })
})
