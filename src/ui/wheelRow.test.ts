import { expect, test } from 'vitest'
import { wheelRow } from './wheelRow'

test.each([
  ['between two rows', 83, 1],
  ['exactly in the middle', 84, 2],
  ['pulled beyond the start', -40, 0],
  ['pulled beyond the end', 900, 11],
  ['unknown', Number.NaN, 0],
])('a wheel let go: %s', (_, offset, expected) => {
  expect(wheelRow(offset, 12)).toBe(expected)
})
