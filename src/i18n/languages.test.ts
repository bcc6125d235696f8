import { expect, test } from 'vitest'
import regionNames from '../platform/regionNames.json'
import {
  deviceLanguage,
  ENABLED_LANGUAGES,
  parsePreference,
  resolveLanguage,
  shouldReloadForDirection,
} from './languages'

const codes = (...languages: (string | null)[]) => languages.map(language => ({ language }))

test.each([
  ['the first that the app offers', codes('fr', 'he'), 'he'],
  ['an old code of the system', codes('IW'), 'he'],
  ['a language that is not on offer yet', codes('nn', 'en'), 'en'],
  ['none of them', codes('fr', null), null],
])('deviceLanguage: %s', (_, locales, expected) => {
  expect(deviceLanguage(locales)).toBe(expected)
  expect(resolveLanguage('system', locales)).toBe(expected ?? 'en')
})

test('the phone has the names of countries in each language: scripts/regionNames.ts writes them', () => {
  expect(Object.keys(regionNames)).toEqual(ENABLED_LANGUAGES)
})

test.each([['ar'], ['he-IL'], [''], [null], ['toString']])('the stored choice %j counts as none', text => {
  expect(parsePreference(text)).toBe('system')
})

test.each([
  ['the layout is right already', true, true, null, false],
  ['the first attempt', true, false, null, true],
  ['just after an attempt that did not help', true, false, { rtl: false, at: 40_001 }, false],
  ['a minute after it', true, false, { rtl: false, at: 40_000 }, true],
  ['after an attempt for the other direction', true, false, { rtl: true, at: 99_999 }, true],
  ['the clock went back', true, false, { rtl: false, at: 100_001 }, true],
  ['a record without a time', true, false, { rtl: false }, true],
])('a restart for the direction: %s', (_, running, wanted, last, expected) => {
  expect(shouldReloadForDirection(running, wanted, last, 100_000)).toBe(expected)
})
