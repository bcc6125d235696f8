import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { initI18n } from '../i18n/i18n'
import { chatListTime } from './chatListTime'
import { chatMatches } from './chatSearch'

vi.mock('../platform/log')
beforeAll(initI18n)

test.each([
  ['nothing is typed', '  ', ['Dan'], true],
  ['without the accent', 'cafe', ['Café'], true],
  ['in capitals and with two blanks', 'CAFÉ  au', ['café au lait'], true],
  ['without vowel points', 'שלום', ['שָׁלוֹם'], true],
  ['parts of a word, in any order', 'da an', ['Sandal'], true],
  ['words from two fields', 'tomorrow dan', ['Dan', null, 'See you tomorrow'], true],
  ['one of the words is missing', 'dan today', ['Dan', 'See you tomorrow'], false],
])('chatMatches: %s', (_, query, fields, expected) => {
  expect(chatMatches(query, fields)).toBe(expected)
})

const zone = process.env.TZ
afterAll(() => {
  process.env.TZ = zone
})

test.each([
  ['today', '2026-03-28T05:07:00Z', '08:07 AM'],
  ['yesterday evening', '2026-03-27T19:00:00Z', 'Fri'],
  ['six days ago', '2026-03-22T12:00:00Z', 'Sun'],
  ['a week ago, one day of which was shorter', '2026-03-21T12:00:00Z', '3/21'],
  ['tomorrow, by a clock that is ahead', '2026-03-29T12:00:00Z', '3/29'],
  ['not readable', 'soon', ''],
  ['none', undefined, ''],
])('chatListTime: %s', (_, created_at, expected) => {
  process.env.TZ = 'Asia/Jerusalem' // the clocks went forward on the 27th
  expect(chatListTime(created_at, new Date('2026-03-28T09:00:00Z'))).toBe(expected)
})
