import { createElement } from 'react'
import { expect, test } from 'vitest'
import { childrenText, directionStyle, firstStrongDir, inputDirectionStyle } from './textDirection'
import { fontStyleFor } from './typeface'

test.each([
  ['digits have no direction', '123 שלום', 'rtl'],
  ['nor has an emoji', '🙂 hello', 'ltr'],
  ['a mark decides', '\u200FMevrando', 'rtl'],
  ['a letter outside the basic plane', '𝒜 שלום', 'ltr'],
  ['nothing to go by', '12:30 – 14:00', null],
])('firstStrongDir: %s', (_, text, expected) => {
  expect(firstStrongDir(text)).toBe(expected)
})

test.each([
  ['ltr', false, 'start'],
  ['ltr', true, 'end'],
  ['rtl', false, 'end'],
  ['rtl', true, 'start'],
] as const)('a text that runs %s, in a right-to-left app: %s', (direction, rightToLeft, textAlign) => {
  expect(directionStyle(direction, 'left', rightToLeft)).toEqual({ writingDirection: direction, textAlign })
  expect(directionStyle(direction, 'center', rightToLeft)).toBeUndefined()
})

test('an input takes left and right literally, and keeps a direction that is forced', () => {
  expect(inputDirectionStyle('שלום')).toEqual({ writingDirection: 'rtl', textAlign: 'right' })
  expect(inputDirectionStyle('שלום', 'start', 'ltr')).toEqual({ writingDirection: 'ltr', textAlign: 'left' })
})

test('the text of nested children', () => {
  const nested = createElement('b', { key: 'b' }, 'b', createElement('i', {}, 'c'))
  expect(childrenText(['a', 1, null, true, nested])).toBe('a1bc')
})

test.each([
  ['600', 'Rubik_600SemiBold'],
  ['bold', 'Rubik_700Bold'],
  [900, 'Rubik_700Bold'],
  ['normal', 'Rubik_400Regular'],
  [undefined, 'Rubik_400Regular'],
] as const)('weight %s is drawn by %s', (fontWeight, fontFamily) => {
  expect(fontStyleFor({ fontWeight }, 'text')).toEqual({ fontFamily, fontWeight: 'normal' })
})

test.each([['λόγος'], ['中文'], ['ہندی'], ['שלום ے']])('%s stays in the system font', text => {
  expect(fontStyleFor({}, text)).toBeUndefined()
})
