import { expect, test } from 'vitest'
import type { Contact } from '../platform/contacts'
import { cleanEmail, isSuspicious, sanitizeContacts } from './addressBook'

const contact = (name: string | null, numbers: string[], emails: string[] = []): Contact => ({
  name,
  phones: numbers.map(number => ({ number })),
  emails: emails.map(email => ({ email })),
})

test.each([
  ['Noa Levi-Cohen', false],
  ['1 < 2, Ltd.', false],
  ['Jason = my brother', false],
  ['Line one\nline two', false],
  ['<b>Noa', true],
  ['</a', true],
  ['JavaScript :alert(1)', true],
  ['x onclick =', true],
  ['data: text/html,hi', true],
  ['bell\u0007', true],
  ['turned \u202Earound', true],
])('isSuspicious: %j', (text, expected) => {
  expect(isSuspicious(text)).toBe(expected)
})

test.each([
  [' Noa.Levi+work@Mail.Example.COM ', 'noa.levi+work@mail.example.com'],
  ['noa..levi@example.com', null],
  ['.noa@example.com', null],
  ['noa@-example.com', null],
  ['noa@example', null],
  ['noa@levi@example.com', null],
  [`${'a'.repeat(250)}@b.co`, null],
  [undefined, null],
])('cleanEmail: %j', (value, expected) => {
  expect(cleanEmail(value)).toBe(expected)
})

test('a suspicious contact is left out with all it has, the others once each', () => {
  const book = [
    contact('Noa', ['050-1234567', '+972 50-123-4567', 'home'], ['Noa@example.com']),
    contact('<img src=x>', ['052-7654321'], ['bad@example.com']),
    contact(null, [], ['noa@example.com', 'nothing']),
  ]
  expect(sanitizeContacts(book, '972')).toEqual({
    phones: ['+972501234567'],
    emails: ['noa@example.com'],
    droppedRecords: 1,
    truncated: false,
  })
})

test.each([
  [2500, 100, { phones: 2000, emails: 0, truncated: true }],
  [1500, 800, { phones: 1500, emails: 500, truncated: true }],
  [1500, 500, { phones: 1500, emails: 500, truncated: false }],
])('%i numbers and %i addresses', (numbers, addresses, expected) => {
  const book = [
    ...Array.from({ length: numbers }, (_, i) => contact('', [`0501${String(i).padStart(6, '0')}`])),
    ...Array.from({ length: addresses }, (_, i) => contact('', [], [`someone${i}@example.com`])),
  ]
  const { phones, emails, truncated } = sanitizeContacts(book, '972')
  expect({ phones: phones.length, emails: emails.length, truncated }).toEqual(expected)
})
