import { expect, test } from 'vitest'
import {
  buildEdit,
  choiceOf,
  isStart,
  pickOn,
  plannedStart,
  type StartPick,
  slotsOf,
  startNow,
} from './editRules'

const NOW = new Date(2026, 5, 10, 14, 5)
const at = (day: number, hour: number, minute = 0, second = 0) =>
  new Date(2026, 5, day, hour, minute, second).toISOString()
const BEACH = { name: 'Beach', lat: 32, lng: 34.7 }
const activity = (starts_at: string | null, expires_at = at(10, 23)) => ({
  starts_at,
  expires_at,
  destination_name: BEACH.name,
  destination_lat: BEACH.lat,
  destination_lng: BEACH.lng,
})
const edit = (starts_at: string | null, start?: StartPick, destination: typeof BEACH | null = BEACH) => {
  const planned = activity(starts_at, starts_at ? at(12, 11, 40) : undefined)
  return buildEdit(planned, { start: start ?? plannedStart(planned, NOW), destination }, NOW)
}

test.each([
  ['a time that is no half hour', at(12, 14, 10, 30), { day: 2, minutes: 850 }],
  ['the end of a day', at(10, 23, 50), { day: 0, minutes: 1430 }],
  ['further away than days can be chosen', at(19, 9), { day: 7, minutes: 540 }],
  ['it has begun', at(10, 14), { day: 'now', minutes: null }],
  ['it had no start', null, { day: 'now', minutes: null }],
  ['a start that can’t be read', 'soon', { day: 'now', minutes: null }],
])('whoever touches nothing changes nothing: %s', (_, starts_at, planned) => {
  expect(plannedStart(activity(starts_at), NOW)).toEqual(planned)
  expect(edit(starts_at)).toEqual({})
})

test('another time goes out with the length that the activity has', () => {
  const planned = at(12, 10, 10)
  expect(edit(planned, { day: 2, minutes: 600 })).toEqual({ scheduled_at: at(12, 10), ttl_minutes: 90 })
  expect(edit(planned, { day: 7, minutes: 0 })).toEqual({ scheduled_at: at(17, 0), ttl_minutes: 90 })
  expect(edit(planned, { day: 'now', minutes: null })).toEqual({ scheduled_at: null, ttl_minutes: 90 })
})

const TEN = 600
test.each<[string, StartPick, Date, StartPick]>([
  ['tomorrow is today', { day: 1, minutes: TEN }, new Date(2026, 5, 11, 0, 1), { day: 0, minutes: TEN }],
  ['a later day is nearer', { day: 5, minutes: TEN }, new Date(2026, 5, 12, 9), { day: 3, minutes: TEN }],
  ['its time has passed', { day: 1, minutes: TEN }, new Date(2026, 5, 11, 10), { day: 0, minutes: 630 }],
  ['its day has passed', { day: 0, minutes: 1200 }, new Date(2026, 5, 11, 8), { day: 0, minutes: 510 }],
  [
    'at once stays at once',
    { day: 'now', minutes: null },
    new Date(2026, 5, 11),
    { day: 'now', minutes: null },
  ],
  ['its own start was chosen', { day: 2, minutes: 700 }, new Date(2026, 5, 12, 8), { day: 0, minutes: 700 }],
  ['it has begun', { day: 5, minutes: TEN }, new Date(2026, 5, 12, 12), { day: 'now', minutes: null }],
])('what was chosen means the same day later on: %s', (_, start, later, expected) => {
  const planned = activity(at(12, 11, 40))
  expect(startNow(planned, choiceOf(planned, start, NOW), later)).toEqual(expected)
})

test('late in the evening there is no start today, and none is made up', () => {
  const none = pickOn(0, new Date(2026, 5, 10, 23, 31))
  expect(isStart(none)).toBe(false)
  expect(edit(at(12, 10, 10), none)).toEqual({})
})

test('only the activity’s own day offers its own time', () => {
  const planned = { day: 0, minutes: 1430 }
  expect(slotsOf(0, planned, NOW).slice(-2)).toEqual([1410, 1430])
  expect(slotsOf(0, planned, NOW)[0]).toBe(870)
  expect(slotsOf(1, planned, NOW)).toHaveLength(48)
})

test('another place goes out, none as null, and the same one not at all', () => {
  const park = { ...BEACH, name: 'Park' }
  expect(edit(null, undefined, park)).toEqual({ destination: park })
  expect(edit(null, undefined, null)).toEqual({ destination: null })
  const without = { ...activity(null), destination_name: null }
  const start = plannedStart(without, NOW)
  expect(buildEdit(without, { start, destination: null }, NOW)).toEqual({})
})
