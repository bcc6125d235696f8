import { expect, test } from 'vitest'
import { isRotatedOrTilted, normalizeBearing } from './tilt'

test.each([
  [540, 180],
  [-180, 180],
  [-190, 170],
  [359.5, -0.5],
  [0, 0],
])('a bearing of %d is one of %d', (degrees, expected) => {
  expect(normalizeBearing(degrees)).toBe(expected)
})

test.each([
  ['as good as north', 359.6, 0, false],
  ['turned', 359.4, 0, true],
  ['tilted', 0, 0.5, true],
])('isRotatedOrTilted: %s', (_, bearing, pitch, expected) => {
  expect(isRotatedOrTilted(bearing, pitch)).toBe(expected)
})
