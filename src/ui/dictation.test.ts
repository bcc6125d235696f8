import { expect, test } from 'vitest'
import { dictationLang, insertTranscript, splitGraphemes } from './dictation'

test.each([
  ['he', 'he-IL'],
  ['pt-PT', 'pt-BR'],
  ['EN', 'en-US'],
  ['toString', 'en-US'],
  [null, 'en-US'],
])('%s is recognised as %s', (language, expected) => {
  expect(dictationLang(language)).toBe(expected)
})

test.each([
  ['a family', '👨‍👩‍👧a', ['👨‍👩‍👧', 'a']],
  ['two flags', '🇮🇱🇬🇷', ['🇮🇱', '🇬🇷']],
  ['an accent', 'e\u0301x', ['e\u0301', 'x']],
  ['a Hebrew point', 'שָׁם', ['שָׁ', 'ם']],
  ['a skin tone', '👍🏽', ['👍🏽']],
])('without the help of the system, one character is %s', (_, text, expected) => {
  expect(splitGraphemes(text, null)).toEqual(expected)
})

test.each([
  ['one blank between', 'Coffee ', '  at   the port ', 99, 'Coffee at the port'],
  ['nothing said', 'Coffee ', ' ', 99, 'Coffee '],
  ['no more than fits', 'abc', 'defg', 5, 'abc d'],
])('insertTranscript: %s', (_, text, transcript, most, expected) => {
  expect(insertTranscript(text, transcript, most)).toBe(expected)
})
