import { expect, test } from 'vitest'
import { GROUP_SIZE_STEPS, needsApproval, stepOption } from './groupSize'

test.each([
  [4, 1, 5],
  [8, 1, 10],
  [2, -1, null],
  [50, 1, null],
  [9, 1, 2], // of an earlier activity
  [9, -1, 2],
])('a group of %i steps by %i to %s', (size, delta, next) => {
  expect(stepOption(GROUP_SIZE_STEPS, size, delta)).toBe(next)
})

test('who waits for an approval', () => {
  expect([needsApproval('meetup', 4), needsApproval('meetup', 5), needsApproval('community', 2)]).toEqual([
    false,
    true,
    true,
  ])
})
