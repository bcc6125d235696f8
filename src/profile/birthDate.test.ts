import { expect, test } from 'vitest'
import { ageFromBirthDate, clampDialDate, dialFromIso, dialToIso, wheelYears } from './birthDate'

const on = (year: number, month: number, day: number) => new Date(year, month - 1, day, 12)

test.each([
  ['the day before the birthday', '1990-12-17', on(2026, 12, 16), 35],
  ['the birthday itself', '1990-12-17', on(2026, 12, 17), 36],
  ['born on 29 February, in a common year', '2000-02-29', on(2021, 2, 28), 20],
  ['whose birthday then is 1 March', '2000-02-29', on(2021, 3, 1), 21],
  ['born on 29 February, in a leap year', '2000-02-29', on(2024, 2, 29), 24],
  ['not born yet', '2027-01-01', on(2026, 12, 16), null],
  ['no date', '1990-12', on(2026, 12, 16), null],
])('the age: %s', (_, birth, now, expected) => {
  expect(ageFromBirthDate(birth, now)).toBe(expected)
})

test.each([
  ['31 March turned to February', { year: 2001, month: 2, day: 31 }, '2001-02-28'],
  ['the same in a leap year', { year: 2000, month: 2, day: 31 }, '2000-02-29'],
  ['a century without a leap day', { year: 2100, month: 2, day: 29 }, '2100-02-28'],
  ['a date that is there', { year: 1990, month: 3, day: 7 }, '1990-03-07'],
])('the wheels: %s', (_, dial, expected) => {
  const iso = dialToIso(clampDialDate(dial))
  expect(iso).toBe(expected)
  expect(dialToIso(dialFromIso(iso)!)).toBe(iso)
})

test('years from this one down to 1940', () => {
  const years = wheelYears(on(2026, 1, 1))
  expect([years[0], years.at(-1), years.length]).toEqual([2026, 1940, 87])
})
