import { expect, test } from 'vitest'
import { checkProfilePhone, filterPhoneInput, phonePatch } from './profilePhone'

test.each([
  ['as typed', '052-1234567', '972', '052-1234567', '+972521234567'],
  ['with hyphens too many', '--052--1234567-', '972', '052-1234567', '+972521234567'],
  ['a local number from abroad', '07700-900123', '44', '+44-7700-900123', '+447700900123'],
  ['with a plus', '+447700900123', '44', '+447700900123', '+447700900123'],
])('a good number: %s', (_, text, dialCode, value, e164) => {
  expect(checkProfilePhone(text, dialCode)).toEqual({ ok: true, value, e164 })
})

test.each([
  ['without a 0 or a plus', '7700900123', '44'],
  ['six digits', '012345', '972'],
  ['sixteen digits', '+1234567890123456', '972'],
  ['long enough for us, too short for the world', '+1234567', '972'],
  ['a plus in the middle', '052+1234567', '972'],
  ['blank', ' ', '972'],
])('a wrong number: %s', (_, text, dialCode) => {
  expect(checkProfilePhone(text, dialCode)).toEqual({ ok: false })
})

test.each([
  ['a space', '052 ', { value: '052', rejected: true }],
  ['a plus that is not the first', '0+52', { value: '052', rejected: true }],
  [
    'the 21st digit, which is dropped in silence',
    `+${'1'.repeat(20)}`,
    { value: `+${'1'.repeat(19)}`, rejected: false },
  ],
])('typing %s', (_, text, expected) => {
  expect(filterPhoneInput(text)).toEqual(expected)
})

test.each([
  ['emptied', ' ', '052-1234567', '972', { phone: null }],
  ['empty as before', '', null, '972', 'unchanged'],
  ['typed again with more hyphens', '-052--1234567-', '052-1234567', '972', 'unchanged'],
  ['typed again without its code', '07700900123', '+44-7700900123', '44', 'unchanged'],
  ['wrong', '05', '052-1234567', '972', 'invalid'],
  ['another one', '0541234567', '052-1234567', '972', { phone: '0541234567' }],
] as const)('the number in the profile: %s', (_, text, stored, dialCode, expected) => {
  expect(phonePatch(text, stored, dialCode)).toEqual(expected)
})
