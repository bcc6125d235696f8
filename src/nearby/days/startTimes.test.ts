import { expect, test } from 'vitest'
import {
  dayArrows,
  defaultMinutesFor,
  isValidStart,
  nextDayPos,
  prevDayPos,
  slotLabel,
  startForTiming,
  stepSlot,
  todaySlots,
} from './startTimes'

const at = (hour: number, minute = 0, day = 10) => new Date(2026, 5, day, hour, minute, 30)

test.each([
  ['on the hour the next half hour comes first', at(10), 630],
  ['just before a slot', at(10, 29), 630],
  ['a slot that has begun is gone', at(10, 30), 660],
  ['the last one of the day', at(23, 29), 1410],
  ['none is left at night', at(23, 30), undefined],
])('todaySlots: %s', (_, now, first) => {
  expect(todaySlots(now)[0]).toBe(first)
  expect(defaultMinutesFor(0, now)).toBe(first ?? null)
})

test('the days step by one, skip a today without a slot, and end at a week', () => {
  expect(['now', 0, 6, 7].map(pos => nextDayPos(pos as 'now'))).toEqual([0, 1, 7, 7])
  expect(['now', 0, 1, 2].map(pos => prevDayPos(pos as 'now'))).toEqual(['now', 'now', 0, 1])
  expect([nextDayPos('now', false), prevDayPos(1, false)]).toEqual([1, 'now'])
  expect([dayArrows('now'), dayArrows(7)]).toEqual([
    { back: false, forward: true },
    { back: true, forward: false },
  ])
})

test('a start lies on the chosen calendar day, and at most a week ahead', () => {
  const now = at(14)
  const chosen = { todayMinutes: 15 * 60, dayOffset: 7, weekMinutes: 1410 }
  const last = startForTiming(now, 'week', chosen)!
  expect(last).toEqual(new Date(2026, 5, 17, 23, 30))
  expect(startForTiming(now, 'today', chosen)).toEqual(new Date(2026, 5, 10, 15))
  expect(startForTiming(now, 'today', { ...chosen, todayMinutes: null })).toBeNull()
  expect(startForTiming(now, 'now', chosen)).toBeNull()
  expect([last, now, new Date(2026, 5, 18)].map(start => isValidStart(now, start))).toEqual([
    true,
    false,
    false,
  ])
})

test('slots step to their neighbour and stay within the day', () => {
  const slots = [600, 630, 660]
  expect([stepSlot(slots, 630, 1), stepSlot(slots, 660, 1), stepSlot(slots, 600, -1)]).toEqual([
    660, 660, 600,
  ])
  expect([stepSlot(slots, null, -1), stepSlot(slots, 5, 1), stepSlot([], 600, 1)]).toEqual([600, 600, null])
  expect(slotLabel(570)).toBe('09:30')
})
