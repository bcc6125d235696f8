import { expect, test } from 'vitest'
import { emailAddress, filterEmailInput, isEmailAddress } from './emailInput'

test.each([
  ['blanks go without a word', ' noa @example.com\n', 'noa@example.com', false],
  ['another alphabet is told', 'נnoa@example.com', 'noa@example.com', true],
  ['every mark that an address may hold', "a.!#$%&'*+/=?^_`{|}~-b@c", "a.!#$%&'*+/=?^_`{|}~-b@c", false],
  ['brackets', '<noa@example.com>', 'noa@example.com', true],
])('filterEmailInput: %s', (_, text, value, dropped) => {
  expect(filterEmailInput(text)).toEqual({ value, dropped })
})

test.each([
  ['Noa@Example.com', true],
  ['noa@mail.example.co.il', true],
  ['noa@example', false],
  ['noa@example.c', false],
  ['noa@.com', false],
  ['@example.com', false],
  ['noa@home@example.com', false],
])('isEmailAddress: %s', (text, expected) => {
  expect(isEmailAddress(emailAddress(text))).toBe(expected)
})
