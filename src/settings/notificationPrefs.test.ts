import { expect, test } from 'vitest'
import type { NotificationPrefs } from '../services/records/app'
import { formatHour, stepWindowHour } from './notificationPrefs'

test.each([
  ['start', 1, 8, 20, { active_hours_start: 9 }],
  ['start', 1, 23, 20, { active_hours_start: 0 }],
  ['start', 1, 23, 0, { active_hours_start: 1 }],
  ['start', -1, 0, 20, { active_hours_start: 23 }],
  ['start', 1, 8, 9, { active_hours_start: 10 }], // over the end
  ['end', -1, 8, 9, { active_hours_end: 7 }],
] as const)('the %s moves by %i in a window from %i to %i', (edge, delta, start, end, moved) => {
  const prefs = { active_hours_start: start, active_hours_end: end } as NotificationPrefs
  expect(stepWindowHour(prefs, 'active', edge, delta)).toEqual(moved)
})

test('hours wrap', () => {
  expect([7, 24, -1].map(formatHour)).toEqual(['07:00', '00:00', '23:00'])
})
