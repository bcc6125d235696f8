import { expect, test } from 'vitest'
import { DEFAULT_A11Y, effectiveA11y, messageDuration, parseA11yPrefs, scaleStyles } from './a11yRules'
import { PALETTES } from './palettes'
import { parseThemeId, themedStyles, withAlpha } from './theme'

test.each([
  ['nothing', null, {}],
  ['no object', 'null', {}],
  ['a list', '[1]', {}],
  ['a size that is not offered', '{"textScale":1.2,"largeTargets":true}', { largeTargets: true }],
  ['a switch that is no switch', '{"textScale":1.3,"highContrast":"true"}', { textScale: 1.3 }],
])('stored accessibility settings: %s', (_, text, expected) => {
  expect(parseA11yPrefs(text)).toEqual({ ...DEFAULT_A11Y, ...expected })
})

test('the system switches reduced motion on, never off', () => {
  const system = { reduceMotion: true, screenReader: false }
  expect(effectiveA11y({ ...DEFAULT_A11Y, screenReader: true }, system)).toMatchObject({
    reduceMotion: true,
    screenReader: true,
  })
})

test('a message stays longer for a screen reader', () => {
  expect([messageDuration(5000, true), messageDuration(3000, true), messageDuration(3000, false)]).toEqual([
    15_000, 10_000, 3000,
  ])
})

test('texts are scaled, boxes are not', () => {
  const sheet = { title: { fontSize: 13, lineHeight: 18, letterSpacing: -0.2, width: 40 }, gap: 8 }
  expect(scaleStyles(sheet, 1)).toBe(sheet)
  expect(scaleStyles(sheet, 1.5)).toEqual({
    title: { fontSize: 20, lineHeight: 27, letterSpacing: -0.3, width: 40 },
    gap: 8,
  })
})

test('a sheet is made once for a palette and a text size', () => {
  const factory = () => ({ title: { fontSize: 10 } })
  const first = themedStyles(factory, PALETTES.neon, 1)
  expect(themedStyles(factory, PALETTES.neon, 2)).toEqual({ title: { fontSize: 20 } })
  expect(themedStyles(factory, PALETTES.light, 1)).not.toBe(first)
  expect(themedStyles(factory, PALETTES.neon, 1)).toBe(first)
})

test.each([
  ['high_contrast', 'high_contrast'],
  ['Light', 'neon'],
  ['toString', 'neon'],
  [null, 'neon'],
])('a stored theme %j loads as %s', (stored, expected) => {
  expect(parseThemeId(stored)).toBe(expected)
})

test.each([
  ['#fa0', 0.5, 'rgba(255,170,0,0.5)'],
  ['#5B4BDB', 0.94, 'rgba(91,75,219,0.94)'],
  ['#12345', 1, '#12345'],
  ['rgba(0,0,0,0.1)', 1, 'rgba(0,0,0,0.1)'],
])('withAlpha(%s, %s)', (color, alpha, expected) => {
  expect(withAlpha(color, alpha)).toBe(expected)
})
