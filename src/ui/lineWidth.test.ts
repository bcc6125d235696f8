import { expect, test } from 'vitest'
import { lineWidth } from './lineWidth'

/** As a browser measures them in the app's bold letters of size 1. */
test.each([
  ['Activity history', 7.83],
  ['Upcoming', 5.04],
  ['Beach volleyball', 8.06],
  ['היסטוריה', 3.99],
  ['Предстоящие', 7.07],
])('lineWidth: %s', (text, measured) => {
  const guess = lineWidth(text, 20) / (20 * measured)
  expect(Math.abs(guess - 1)).toBeLessThan(0.1)
})
