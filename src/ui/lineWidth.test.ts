import { expect, test } from 'vitest'
import { fittingSize } from './fittingSize'
import { lineWidth } from './lineWidth'

/** As a browser measures them in the app's bold letters of size 1. */
test.each([
  ['Activity history', 7.83],
  ['Upcoming', 5.04],
  ['Beach volleyball', 8.06],
  ['היסטוריה', 3.99],
  ['Предстоящие', 7.07],
  ['पिछली गतिविधियाँ', 7.3],
])('lineWidth leaves room for %s, and little more', (text, measured) => {
  const guess = lineWidth(text, 20) / (20 * measured)
  expect(guess).toBeGreaterThanOrEqual(1)
  expect(guess).toBeLessThan(1.15)
})

test.each([
  ['the widest word counts, not that of the most letters', 'millilitre mammoth', 'mammoth'],
  ['a Chinese line may end anywhere', '创建一个活动', '创'],
])('fittingSize: %s', (_, text, widest) => {
  expect(fittingSize(text, 300)).toBe(Math.floor(300 / lineWidth(widest, 1)))
})
