import { expect, test } from 'vitest'
import { menuPlace } from './menuPlace'

const WINDOW = { width: 390, height: 800 }
const at = (x: number, y: number) => ({ x, y, width: 44, height: 44 })

test.each([
  ['under the right end of its button', at(300, 100), { left: 284, top: 150 }, { left: 134, top: 324 }],
  ['under the left end of its button', at(40, 100), { left: 40, top: 150 }, { left: 40, top: 324 }],
  ['away from the right edge', at(346, 100), { left: 314, top: 150 }, { left: 134, top: 324 }],
  ['away from the left edge', at(0, 100), { left: 16, top: 150 }, { left: 16, top: 324 }],
  ['with its tip beside it', at(40, 400), { left: 40, top: 450 }, { left: 106, bottom: 182 }],
  ['above its button, low in the window', at(300, 600), { left: 284, top: 426 }, { right: 112, bottom: 206 }],
])('a menu of three stands %s', (_, anchor, menu, tip) => {
  expect(menuPlace(anchor, WINDOW, 3)).toEqual({ menu, tip: { ...tip, maxWidth: 240 } })
})
