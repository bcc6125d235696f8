import { expect, test } from 'vitest'
import { appendDictation, canSendIdea, clampIdea, ideaLength } from './ideaRules'

test.each([
  ['too short', 'more', false],
  ['just long enough', 'maps!', true],
  ['blanks around it do not count', '   ok   ', false],
  ['an emoji counts once', '🙂🙂🙂🙂', false],
  ['the longest', 'a'.repeat(500), true],
  ['one too many', 'a'.repeat(501), false],
])('canSendIdea: %s', (_, text, expected) => {
  expect(canSendIdea(text)).toBe(expected)
})

test('600 emoji leave 500 whole ones', () => {
  const kept = clampIdea('🙂'.repeat(600))
  expect([ideaLength(kept), kept.endsWith('🙂')]).toEqual([500, true])
})

test.each([
  ['', ' see you ', 'see you'],
  ['Hello   ', 'see you', 'Hello see you'],
  ['Hello   ', '  ', 'Hello   '],
  ['a'.repeat(498), 'bcd', `${'a'.repeat(498)} b`],
])('%j with %j dictated', (text, said, expected) => {
  expect(appendDictation(text, said)).toBe(expected)
})
