import { expect, test } from 'vitest'
import { clampOffset, containSize, focalOffset, maxOffset, pinchScale, settleScale } from './zoomMaths'

test('a pinch goes a little too far, and comes back', () => {
  expect([0.5, 8].map(factor => pinchScale(1, factor))).toEqual([0.75, 6.25])
  expect([0.75, 3, 6.25].map(settleScale)).toEqual([1, 3, 5])
})

test('a double tap keeps its place under the finger, but no edge inside the frame', () => {
  const { width, height } = containSize(400, 800, 4000, 3000)
  expect([width, height]).toEqual([400, 300])
  expect(clampOffset(focalOffset(0, 100, 100, 1, 2.5), 400, width, 2.5)).toBe(-150)
  expect(clampOffset(focalOffset(0, 50, 50, 1, 2.5), 800, height, 2.5)).toBeCloseTo(0) // lower than the frame
  expect(maxOffset(400, width, 2.5)).toBe(300)
})

test('content of unknown size fills the frame', () => {
  expect(containSize(400, 800, 0, 3000)).toEqual({ width: 400, height: 800 })
})
