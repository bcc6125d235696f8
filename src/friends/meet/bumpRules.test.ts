import { expect, test } from 'vitest'
import { countdown, feedBump, initialBump, litSegments } from './bumpRules'

/** The forces that are reported for readings of these lengths. */
function bumps(readings: [t: number, force: number][]): [t: number, bump: number][] {
  let state = initialBump()
  return readings.flatMap(([t, force]) => {
    const next = feedBump(state, { x: 0, y: 0, z: force, t })
    state = next.state
    return next.bump === null ? [] : [[t, next.bump]]
  })
}

test.each<[string, [number, number][], [number, number][]]>([
  [
    'a phone at rest, in free fall, and shaken a little',
    [
      [0, 1],
      [200, 0],
      [400, 2.59],
      [600, 1],
    ],
    [],
  ],
  [
    'the hardest moment counts, up to the first reading after 150 ms',
    [
      [0, 2.6],
      [20, 5.506],
      [149, 2],
      [151, 1],
      [171, 9],
    ],
    [[151, 5.51]],
  ],
  [
    'a fall on the floor is cut',
    [
      [0, 23.456],
      [150, 1],
    ],
    [[150, 16]],
  ],
  [
    'the next one counts after 2.5 s',
    [
      [0, 4],
      [150, 1],
      [2649, 4],
      [2650, 5],
      [2800, 1],
    ],
    [
      [150, 4],
      [2800, 5],
    ],
  ],
])('jolts: %s', (_, readings, expected) => {
  expect(bumps(readings)).toEqual(expected)
})

test.each([
  ['at the start', 0, 5, 0, false],
  ['half-way', 2500, 3, 10, false],
  ['a moment before its end', 4999, 1, 19, false],
  ['over', 5000, 0, 20, true],
  ['with a clock that was set back', -60_000, 5, 0, false],
])('the countdown %s', (_, elapsed, seconds, dots, done) => {
  const state = countdown(1_000_000, 1_000_000 + elapsed)
  expect([state.secondsLeft, litSegments(state.fraction, 20), state.done]).toEqual([seconds, dots, done])
})
