import { expect, test } from 'vitest'
import { withinLimit } from './withinLimit'

test.each([
  ['one more letter at the end is refused', 'full', 'fully', 'full'],
  ['nor does one in the middle push out the last', 'full', 'fuull', 'full'],
  ['of a pasted text as much stays as fits', 'ab', 'a123b', 'a12b'],
  ['what replaces everything is cut at its end', 'ab', '12345', '1234'],
  ['no half character', '', '123🙂', '123'],
])('withinLimit: %s', (_, before, after, expected) => {
  expect(withinLimit(before, after, 4)).toBe(expected)
})
