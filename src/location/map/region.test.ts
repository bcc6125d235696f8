import { expect, test } from 'vitest'
import { boundsFor, fitPadding, viewToLngLatBounds } from './region'

const LEAST = 0.005405405405405406

test.each([
  ['one point', [{ lat: 32, lng: 34.8 }], [32, 34.8, LEAST, LEAST]],
  [
    'two points, with a margin',
    [
      { lat: 32, lng: 34.8 },
      { lat: 32.1, lng: 34.8 },
    ],
    [32.05, 34.8, 0.14, LEAST],
  ],
])('boundsFor: %s', (_, points, [lat, lng, latDelta, lngDelta]) => {
  const region = boundsFor(points)!
  expect(region.center.lat).toBeCloseTo(lat!, 9)
  expect(region.center.lng).toBeCloseTo(lng!, 9)
  expect(region.latDelta).toBeCloseTo(latDelta!, 12)
  expect(region.lngDelta).toBeCloseTo(lngDelta!, 12)
})

test('no points have no bounds', () => {
  expect(boundsFor([])).toBeNull()
})

test('a region as west, south, east, north', () => {
  const box = viewToLngLatBounds({ center: { lat: 32, lng: 34.8 }, latDelta: 0.02, lngDelta: 0.04 })
  expect(box.map(degrees => Number(degrees.toFixed(6)))).toEqual([34.78, 31.99, 34.82, 32.01])
})

test.each([
  ['narrow', 100, 280, { top: 36, right: 25, bottom: 36, left: 25 }],
  ['roomy', 360, 280, { top: 36, right: 36, bottom: 36, left: 36 }],
  ['not laid out', 0, 280, { top: 0, right: 0, bottom: 0, left: 0 }],
])('fitPadding: a view that is %s', (_, width, height, expected) => {
  expect(fitPadding({ top: 36, right: 36, bottom: 36, left: 36 }, { width, height })).toEqual(expected)
})
