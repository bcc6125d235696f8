import { expect, test, vi } from 'vitest'
import { pickSearchCountry } from './searchCountry'

vi.mock('../../platform/log')

test.each([
  ['capitals', 'il', 'GB', 'IL'],
  ['blanks around it', ' us ', null, 'US'],
  ['three letters are no code of a country here', 'ISR', 'gb', 'GB'],
  ['nothing is known', null, undefined, null],
  ['no text at all', 12, {}, null],
])('pickSearchCountry: %s', (_, first, second, country) => {
  expect(pickSearchCountry(first, second)).toBe(country)
})
