import { expect, test } from 'vitest'
import type { LngLatBounds } from '../../platform/vectorMap'
import { poiBoxParam } from './pois'

test.each<[string, LngLatBounds, string | null]>([
  ['widened to the grid', [34.7712, 32.0551, 34.7988, 32.0802], '34.77,32.05,34.80,32.09'],
  ['on the grid already', [34.77, 32.05, 34.8, 32.09], '34.77,32.05,34.80,32.09'],
  ['as wide as allowed', [34.5, 32, 34.75, 32.25], '34.50,32.00,34.75,32.25'],
  ['wider than that', [34.5, 32, 34.7501, 32.25], null],
  ['without width, on a line of the grid', [34.77, 32.05, 34.77, 32.09], null],
  ['without width, between two lines', [34.7712, 32.05, 34.7712, 32.09], '34.77,32.05,34.78,32.09'],
  ['west of Greenwich', [-0.1278, 51.5012, -0.1112, 51.5099], '-0.13,51.50,-0.11,51.51'],
  ['not a number', [Number.NaN, 32, 34.8, 32.1], null],
])('poiBoxParam: %s', (_, box, expected) => {
  expect(poiBoxParam(box)).toBe(expected)
})
