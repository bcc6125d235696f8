import { beforeAll, expect, test } from 'vitest'
import { i18n, initI18n } from '../../i18n/i18n'
import { composerDirection, draftFromParam, withDirectionMark } from './composerText'

const [LTR, RTL] = ['\u200E', '\u200F']

beforeAll(async () => {
  await initI18n()
  await i18n.changeLanguage('he')
})

test.each([
  ['nothing yet: as the language', '', null, 'rtl'],
  ['most letters decide', 'שלום my friend', null, 'ltr'],
  ['as many of each: as before', 'אב ab', 'ltr', 'ltr'],
  ['digits and emoji don’t count', '123 🙂 א', 'ltr', 'rtl'],
] as const)('composerDirection: %s', (_, text, previous, expected) => {
  expect(composerDirection(text, previous)).toBe(expected)
})

test.each([
  ['begins as it runs', 'שלום Noa', 'rtl', 'שלום Noa'],
  ['begins with a name', 'Noa שלום לך', 'rtl', `${RTL}Noa שלום לך`],
  ['begins with a Hebrew word', '"שלום" means peace', 'ltr', `${LTR}"שלום" means peace`],
  ['has a mark', `${RTL}Noa`, 'ltr', `${RTL}Noa`],
  ['no letters', '12:30', 'rtl', '12:30'],
  ['no room for a mark', `א${'a'.repeat(999)}`, 'ltr', `א${'a'.repeat(999)}`],
] as const)('withDirectionMark: %s', (_, text, direction, expected) => {
  expect(withDirectionMark(text, direction)).toBe(expected)
})

test.each([
  ['given twice', ['a', 'b'], ''],
  ['a line of its own stays a line', 'a\r\nb\tc', 'a\nb\tc'],
  ['overrides and isolates go, marks stay', `\u202Ea\u2067b${RTL}`, `ab${RTL}`],
  ['too long', 'a'.repeat(1001), 'a'.repeat(1000)],
])('draftFromParam: %s', (_, param, expected) => {
  expect(draftFromParam(param)).toBe(expected)
})
