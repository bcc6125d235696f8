import { expect, test } from 'vitest'
import { barFraction, continuousValue, steppedValue } from './sliderMaths'

test.each([
  ['the start is one step, never nothing', 0, 20_000, 100],
  ['a step', 0.5012, 20_000, 10_000],
  ['near the end it is the end', 0.9976, 20_000, 20_000],
  ['which need not be on a step', 1, 1950, 1950],
])('continuousValue: %s', (_, fraction, top, metres) => {
  expect(continuousValue(fraction, top, 100)).toBe(metres)
})

test('keys go a twentieth of the way, and stop at both ends', () => {
  const up = (value: number, top: number) => steppedValue(value, 1, top, 100)
  expect([up(5000, 20_000), up(500, 1500), up(20_000, 20_000)]).toEqual([6000, 600, 20_000])
  expect(steppedValue(300, -1, 20_000, 100)).toBe(100)
  expect([barFraction(500, 2000), barFraction(9, 0)]).toEqual([0.25, 1])
})
