import { expect, test } from 'vitest'
import { distanceParts } from './distanceText'

test.each([
  [0, 'm', 10],
  [15, 'm', 20],
  [999.9, 'm', 1000],
  [1049, 'km', 1],
  [1050, 'km', 1.1],
  [20_000, 'km', 20],
] as const)('distanceParts: %d m', (metres, unit, value) => {
  expect(distanceParts(metres)).toEqual({ unit, value })
})
