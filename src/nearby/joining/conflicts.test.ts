import { beforeAll, expect, test } from 'vitest'
import { initI18n, setLanguagePreference } from '../../i18n/i18n'
import { conflictWhen, overlapMessage, swapConflict } from './conflicts'

beforeAll(async () => {
  await initI18n()
  await setLanguagePreference('en')
})

const now = new Date(2026, 5, 10, 14) // a Wednesday
const at = (day: number, hour: number) => new Date(2026, 5, day, hour).toISOString()
const conflict = {
  id: 'a',
  expires_at: at(10, 16),
  starts_at: at(10, 15),
  role: 'owner',
  custom_title: null,
  activity_type: 'coffee',
}
const CODE = 'activity_time_overlap'

test.each([
  ['without a start', null, /^now, until 16:00$/],
  ['already running', at(10, 13), /^now, until 16:00$/],
  ['later today', at(10, 15), /^today 15:00–16:00$/],
  ['tomorrow', at(11, 9), /^tomorrow 09:00–16:00$/],
  ['another day', at(13, 9), /^Sat 13\/6 09:00–16:00$/],
])('conflictWhen: %s', (_, starts_at, expected) => {
  expect(conflictWhen({ starts_at, expires_at: at(10, 16) }, now)).toMatch(expected)
})

test('a conflict is offered once; after that it is explained', () => {
  expect(swapConflict(CODE, { conflict }, [])).toBe(conflict)
  expect(swapConflict(CODE, { conflict }, ['a'])).toBeNull()
  expect(overlapMessage(CODE, { conflict }, 'join', now)).toContain('hosting “Coffee” (today 15:00–16:00)')
})

test.each([
  ['another refusal', 'limit_reached', { conflict }],
  ['no id', CODE, { conflict: { ...conflict, id: undefined } }],
  ['no end', CODE, { conflict: { ...conflict, expires_at: 5 } }],
  ['no details', CODE, undefined],
])('%s is no conflict', (_, code, details) => {
  expect([swapConflict(code, details, []), overlapMessage(code, details, 'create')]).toEqual([null, null])
})
