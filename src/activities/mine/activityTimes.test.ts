import { beforeAll, expect, test } from 'vitest'
import { initI18n, translateIn } from '../../i18n/i18n'
import { LONGEST_TIMER_MS } from '../../services/longestTimer'
import type { MyActivity } from '../../services/records/myActivities'
import {
  groupByDay,
  isActiveNow,
  nextBoundary,
  nextNewsIn,
  relativeDay,
  splitActive,
  whenText,
} from './activityTimes'

const t = translateIn('en')
const at = (hour: number, minute = 0, day = 10) => new Date(2026, 5, day, hour, minute)
const NOW = at(14).getTime()
const item = (start: Date | string | null, end: Date | string) => ({
  starts_at: start instanceof Date ? start.toISOString() : start,
  expires_at: end instanceof Date ? end.toISOString() : end,
})

beforeAll(initI18n)

test.each([
  ['opened without a start', item(null, at(15)), true],
  ['begins at this moment', item(at(14), at(15)), true],
  ['begins later', item(at(14, 1), at(15)), false],
  ['ends at this moment', item(at(13), at(14)), false],
  ['an end that can’t be read', item(null, 'late'), false],
  ['a start that can’t be read', item('soon', at(15)), false],
])('isActiveNow: %s', (_, activity, expected) => {
  expect(isActiveNow(activity, NOW)).toBe(expected)
  expect(splitActive([activity], NOW)[expected ? 'now' : 'rest']).toEqual([activity])
})

test('the next boundary is the first start or end that lies ahead', () => {
  const items = [item(at(13), at(17)), item(at(16), 'late'), item(null, at(14))]
  expect(nextBoundary(items, NOW)).toBe(at(16).getTime())
  expect(nextBoundary([item('soon', at(14))], NOW)).toBeNull()
})

const SECOND = 1000
const MINUTE = 60 * SECOND
test.each<[string, Partial<MyActivity>, number | null]>([
  ['it begins in ten minutes', item(at(14, 10), at(15)), 10 * MINUTE + SECOND],
  ['it should have begun this moment', item(at(14), at(15)), 3 * SECOND],
  ['it should have begun a minute ago', item(at(13, 59), at(15)), 30 * SECOND],
  ['it should have begun long ago', item(at(13), at(15)), MINUTE],
  ['it has begun', { ...item(at(13, 59), at(15)), live: true }, 60 * MINUTE + SECOND],
  ['it has begun, and nobody came', { ...item(at(13, 59), at(15)), participants: [] }, 60 * MINUTE + SECOND],
  ['it should be over', { ...item(at(13), at(14)), live: true }, 3 * SECOND],
  ['it is over in a month', { ...item(at(13), at(14, 0, 40)), live: true }, LONGEST_TIMER_MS],
  ['its end can’t be read', { ...item(at(13), 'late'), live: true }, null],
])('when the server has something new to say: %s', (_, activity, expected) => {
  const guest = { id: 'ben' } as MyActivity['owner']
  expect(nextNewsIn([{ participants: [guest], ...activity } as MyActivity], NOW, NOW)).toBe(expected)
})

test('days and their items stand in the order of time, those without a start at the present one', () => {
  const late = item(at(20), at(21))
  const next = item(at(0, 0, 11), at(1, 0, 11))
  const early = item(at(9), at(22))
  const open = item(null, at(15))
  const odd = item('soon', at(16))
  expect(groupByDay([next, late, open, odd, early], NOW)).toEqual([
    { day: '2026-06-10', items: [early, open, odd, late] },
    { day: '2026-06-11', items: [next] },
  ])
})

test('tomorrow is the next day of the calendar, also when a day has 25 hours', () => {
  const zone = process.env.TZ
  process.env.TZ = 'Asia/Jerusalem'
  const afterMidnight = new Date(2026, 9, 25, 0, 30).getTime() // the clocks go back that night
  expect([25, 26, 27].map(day => relativeDay(`2026-10-${day}`, afterMidnight))).toEqual([
    'today',
    'tomorrow',
    null,
  ])
  process.env.TZ = zone
})

test.each([
  ['runs', item(null, at(15)), 'Now · until 15:00'],
  ['later today', item(at(18, 30), at(19)), 'Today 18:30 · until 19:00'],
  ['tomorrow', item(at(9, 0, 11), at(10, 0, 11)), 'Tomorrow 09:00 · until 10:00'],
  ['another day', item(at(9, 0, 13), at(10, 0, 13)), 'Sat, 6/13 09:00 · until 10:00'],
  ['a start that can’t be read', item('soon', at(15)), 'until 15:00'],
  ['an end that can’t be read', item(at(18), 'late'), 'Today 18:00'],
])('whenText: %s', (_, activity, expected) => {
  expect(whenText(t, activity, NOW)).toBe(expected)
})
