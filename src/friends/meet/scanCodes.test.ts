import { expect, test } from 'vitest'
import { classifyScan, filterTypedCode } from './scanCodes'

const FRIEND = 'ABCD234567'
const ACTIVITY = 'ABCD23456789'

test.each([
  ['a friend in small letters, with blanks around', ' abcd234567 ', `friend ${FRIEND}`],
  ['an activity', ACTIVITY, `activity ${ACTIVITY}`],
  ['11 symbols', 'ABCD2345678', 'invalid'],
  ['a letter that looks like a digit', 'ABCD23456O', 'invalid'],
  ["a friend's link", `mevra://friend/${FRIEND}`, `friend ${FRIEND}`],
  ["an activity's code in a friend's link", `mevra://friend/${ACTIVITY}`, 'invalid'],
  ["a friend's code in an activity's link", `mevra://activity/${FRIEND}`, 'invalid'],
  ['a link with something behind it', `mevra://friend/${FRIEND}/`, 'invalid'],
  ['a shared link', `https://app.example/a/${ACTIVITY.toLowerCase()}/?from=chat`, `activity ${ACTIVITY}`],
  ['a shared link with a longer path', `https://app.example/a/${ACTIVITY}/b`, 'invalid'],
  ['a shared link with a wrong letter', 'https://app.example/a/ABCD2345678O', 'invalid'],
  ['a Wi-Fi password', 'WIFI:S:home;T:WPA;P:ABCD234567;;', 'invalid'],
  ['a valid code in too much room', FRIEND + ' '.repeat(191), 'invalid'],
  ['no text', undefined, 'invalid'],
])('classifyScan: %s', (_, text, expected) => {
  expect(Object.values(classifyScan(text)).join(' ')).toBe(expected)
})

test('of what is typed only the letters and digits of a code stay', () => {
  expect(filterTypedCode('ab-cd 2345 67xyz')).toBe('ABCD234567XY')
  expect(filterTypedCode('ab-cd 2345 67xyz', 10)).toBe('ABCD234567')
})
