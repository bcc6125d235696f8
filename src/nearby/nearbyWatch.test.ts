import { expect, test } from 'vitest'
import { isActivityChangeRelevant, isNearbyChangeRelevant, liveRefetchDelay, watchPoint } from './nearbyWatch'

test.each([
  [
    { lat: 32.0013703, lng: 34.7327201 },
    { lat: 32.05, lng: 34.75 },
  ],
  [
    { lat: -33.8688, lng: 151.2093 },
    { lat: -33.85, lng: 151.25 },
  ],
  [{ lat: Number.NaN, lng: 34 }, null],
  [null, null],
])('watchPoint of %o', (point, centre) => {
  expect(watchPoint(point)).toEqual(centre)
})

test('a change counts within its ring', () => {
  const origin = { lat: 0, lng: 0 }
  const at = (metres: number) => ({ lat: (metres / (Math.PI * 6_371_000)) * 180, lng: 0 })
  expect([27_999, 28_001].map(metres => isNearbyChangeRelevant(origin, at(metres)))).toEqual([true, false])
  expect([15_999, 16_001].map(metres => isActivityChangeRelevant(origin, at(metres)))).toEqual([true, false])
  expect([isNearbyChangeRelevant(null, origin), isActivityChangeRelevant(null, origin)]).toEqual([
    false,
    true,
  ])
  expect(isNearbyChangeRelevant(origin, {})).toBe(false)
})

test('those who hear of a change ask a little apart', () => {
  expect([0, 0.5, 1, 7].map(liveRefetchDelay)).toEqual([150, 325, 500, 500])
})
