import { expect, test } from 'vitest'
import { hasDestination, nearbyMapView, pinPoint, pinsKey } from './pinPoint'

const HARBOUR = { lat: 32.0021, lng: 34.7381 }
const PARK = { destination_name: 'Lake Park', destination_lat: 31.9859, destination_lng: 34.7592 }

test.each([
  ['where it leads', PARK, true],
  ['no name', { ...PARK, destination_name: '' }, false],
  ['half a place', { ...PARK, destination_lng: undefined }, false],
  ['on the equator', { ...PARK, destination_lat: 0 }, true],
])('an activity is pinned at its destination: %s', (_, destination, expected) => {
  const activity = { ...HARBOUR, ...destination }
  expect(hasDestination(activity)).toBe(expected)
  expect(pinPoint(activity)).toEqual(
    expected
      ? { lat: destination.destination_lat, lng: 34.7592, atDestination: true }
      : { ...HARBOUR, atDestination: false },
  )
})

test('without pins the map shows what was searched', () => {
  expect(nearbyMapView([], HARBOUR, 20_000)).toEqual({
    center: HARBOUR,
    latDelta: 0.3963963963963964,
    lngDelta: 0.3963963963963964,
  })
})

test('the map is framed anew for other pins alone', () => {
  const here = { ...HARBOUR }
  const there = { ...HARBOUR, ...PARK }
  const key = pinsKey([here, there], HARBOUR, 2000)
  expect(key).toBe('31.98590,34.75920|32.00210,34.73810')
  expect(pinsKey([there, here], { lat: 1, lng: 1 }, 500)).toBe(key)
  expect(pinsKey([here], HARBOUR, 2000)).not.toBe(key)
  expect(pinsKey([], HARBOUR, 2000)).toBe('empty:32.002,34.738:2000')
})
