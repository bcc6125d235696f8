// @vitest-environment node
import { expect, test } from 'vitest'
import { languageOf } from './language'
import { filledFaults } from './values'

test.each<[what: string, code: string, texts: Record<string, string>, fault: string | null]>([
  [
    'a weekday behind the word for "at"',
    'fi',
    {
      'friendsList.seenToday': 'Paikalla tänään klo {{time}}',
      'chatMute.statusUntil': 'Mykistetty klo {{time}} asti.',
    },
    'has "klo" before a weekday',
  ],
  [
    'a word that only ends like it',
    'uk',
    { 'friendsList.seenToday': 'Був сьогодні о {{time}}', 'chatMute.statusUntil': 'Вимкнено до {{time}}.' },
    null,
  ],
  ['a time that ends with a full stop', 'el', { 'chatMute.statusUntil': 'Έως {{time}}.' }, 'two full stops'],
  [
    'another text that ends with one',
    'lt',
    { 'travel.minutes': 'apie {{m}} min.', 'create.unreachable': 'Kelionė užtruktų {{eta}}. Pasirink kitą.' },
    'two full stops',
  ],
])('%s', (_, code, texts, fault) => {
  const faults = filledFaults(languageOf(code), new Map(Object.entries(texts)))
  expect(faults.map(found => found.fault)).toEqual(fault === null ? [] : [expect.stringContaining(fault)])
})
