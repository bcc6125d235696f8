import { expect, test } from 'vitest'
import { planAvatar } from './avatarPlan'

const full = { width: 512, height: 512 }

test.each([
  ['wide', 1000, 600, { originX: 200, originY: 0, width: 600, height: 600 }, full],
  ['almost square', 601, 600, { originX: 0, originY: 0, width: 600, height: 600 }, full],
  ['small and high', 300, 500, { originX: 0, originY: 100, width: 300, height: 300 }, null],
  ['small and square', 512, 512, null, null],
  ['of unknown size', 0, undefined, null, full],
])('a photo that is %s', (_, width, height, crop, resize) => {
  expect(planAvatar(width, height)).toEqual({ crop, resize })
})
