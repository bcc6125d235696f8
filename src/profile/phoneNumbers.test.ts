import { expect, test } from 'vitest'
import { setSettings } from '../platform/hook'
import { deviceDialCode, dialCodeFor, normalizeAll, toE164 } from './phoneNumbers'

test.each([
  ['050-123 4567', '972', '+972501234567'],
  ['00 44 20 7946 0000', '972', '+442079460000'],
  ['972501234567', '972', '+972501234567'],
  ['501234567', '972', null],
  ['+1 (555) 010-0000', '972', '+15550100000'],
  ['0', '972', null],
  ['07700 900123', '44', '+447700900123'],
])('toE164: %s from a phone that dials %s', (text, dialCode, expected) => {
  expect(toE164(text, dialCode)).toBe(expected)
})

test('one number written in two ways counts once', () => {
  expect(normalizeAll(['050-1234567', '+972 50 123 4567', 'call me'])).toEqual(['+972501234567'])
})

test.each([
  [' gb ', '44'],
  ['ZZ', '972'],
  [null, '972'],
])('the dialling code of region %s', (region, expected) => {
  expect(dialCodeFor(region)).toBe(expected)
})

test.each([
  ['a phone here that is set to US English', 'Asia/Jerusalem', 'US', '972'],
  ['a phone in London', 'Europe/London', 'GB', '44'],
  ['a phone that names no region', 'Europe/London', null, '972'],
])('deviceDialCode: %s', (_, timeZone, region, expected) => {
  setSettings('locale', { timeZone, locales: [{ language: 'en', region }] })
  expect(deviceDialCode()).toBe(expected)
})
