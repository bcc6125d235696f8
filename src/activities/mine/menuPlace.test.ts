import { expect, test } from 'vitest'
import { menuPlace } from './menuPlace'

const WINDOW = { width: 390, height: 800 }
const BARS = { top: 0, bottom: 0 }
const at = (x: number, y: number) => ({ x, y, width: 44, height: 44 })

test.each([
  ['under the right end of its button', at(300, 100), { left: 284, top: 150 }, { left: 134, top: 324 }],
  ['under the left end of its button', at(40, 100), { left: 40, top: 150 }, { left: 40, top: 324 }],
  ['away from the right edge', at(346, 100), { left: 314, top: 150 }, { left: 134, top: 324 }],
  ['away from the left edge', at(0, 100), { left: 16, top: 150 }, { left: 16, top: 324 }],
  ['with its tip beside it', at(40, 400), { left: 40, top: 450 }, { left: 106, bottom: 182 }],
  ['above its button, low in the window', at(300, 600), { left: 284, top: 426 }, { right: 112, bottom: 206 }],
])('a menu of three stands %s', (_, anchor, menu, tip) => {
  expect(menuPlace(anchor, WINDOW, BARS, 3)).toEqual({ menu, tip: { ...tip, maxWidth: 240 } })
})

test.each([
  ["above the system's buttons", at(300, 530), WINDOW, { top: 24, bottom: 48 }, { left: 284, top: 302 }],
  [
    'beside its button on a phone on its side',
    at(600, 160),
    { width: 740, height: 360 },
    { top: 24, bottom: 0 },
    { left: 534, top: 40 },
  ],
  [
    'inside what is left of the window',
    at(300, 400),
    { width: 390, height: 370 },
    { top: 24, bottom: 0 },
    { left: 284, top: 132 },
  ],
])('all of a menu of four stands %s', (_, anchor, window, bars, menu) => {
  expect(menuPlace(anchor, window, bars, 4).menu).toEqual(menu)
})
