import { expect, test } from 'vitest'
import { isDoubleTap } from './doubleTap'

test.each([
  ['just in time', 300, 30, true],
  ['too late', 301, 0, false],
  ['too far off', 0, 31, false],
])('a double tap: %s', (_, at, x, expected) => {
  expect(isDoubleTap({ at: 0, x: 0, y: 0 }, { at, x, y: 0 })).toBe(expected)
})
