import { expect, test } from 'vitest'
import { activityDayKey, createGate, dayKey, joinGate } from './dayLimits'

const DAY = '2026-03-07'

test.each([
  ['five without a maximum', { per_day: { [DAY]: 5 } }, undefined, 'limit_reached'],
  ['the server’s own maximum', { per_day: { [DAY]: 4 }, max_per_day: 4 }, 'declined', 'limit_reached'],
  ['who waits is never locked out', { per_day: { [DAY]: 5 } }, 'pending', 'show'],
  ['who is in neither', { per_day: { [DAY]: 5 } }, 'accepted', 'show'],
  ['another day', { per_day: { '2026-03-08': 5 } }, undefined, 'show'],
  ['limits without days', {}, undefined, 'show'],
  ['no limits yet', null, undefined, 'show'],
] as const)('joinGate: %s', (_, limits, request, gate) => {
  expect(joinGate(limits, request, DAY)).toBe(gate)
})

test('a full day takes no new activity', () => {
  expect([createGate({ per_day: { [DAY]: 5 } }, DAY), createGate(null, DAY)]).toEqual(['limit_reached', 'ok'])
})

test('an activity counts for the local day of its start', () => {
  const evening = new Date(2026, 2, 7, 23, 30)
  expect(activityDayKey({ starts_at: evening.toISOString() }, 0)).toBe(DAY)
  expect(activityDayKey({ starts_at: null }, evening.getTime())).toBe(DAY)
  expect(activityDayKey({ starts_at: 'soon' }, evening.getTime())).toBe(dayKey(evening))
})
