import { beforeAll, expect, test } from 'vitest'
import { initI18n } from '../i18n/i18n'
import type { DeviceSession } from '../services/records/account'
import { formatSessionTime, placeLabel, sortSessions } from './deviceSessions'

beforeAll(initI18n)

test('this device comes first, then the one used last', () => {
  const device = (id: string, last_seen_at: string | null, current = false) =>
    ({ id, last_seen_at, current }) as DeviceSession
  const sorted = sortSessions([
    device('browser', null),
    device('old tablet', 'yesterday'),
    device('tablet', '2026-03-07T08:00:00Z'),
    device('phone', '2026-03-06T08:00:00Z', true),
    device('laptop', '2026-03-07T09:00:00Z'),
  ])
  expect(sorted.map(({ id }) => id)).toEqual(['phone', 'laptop', 'tablet', 'browser', 'old tablet'])
})

test.each([
  ['a town and the name we have for its country', 'Haifa', 'il', ' ', 'Haifa, Israel'],
  ["the server's name of the country wins", ' Haifa ', 'IL', 'Land of Israel', 'Haifa, Land of Israel'],
  ['a country alone', ' ', 'IL', null, 'Israel'],
  ['a town alone says nothing', 'Haifa', null, null, null],
  ['an unknown region, whatever its name', 'Haifa', 'XX', 'Atlantis', null],
  ['no code at all', 'Haifa', 'ISR', 'Israel', null],
])('placeLabel: %s', (_, city, country, country_name, expected) => {
  expect(placeLabel({ city, country, country_name }, 'en')).toBe(expected)
})

const now = new Date(2026, 2, 7, 15, 0) // a Saturday
const at = (...parts: [day: number, hour: number, minute: number]) =>
  new Date(2026, 2, ...parts).toISOString()

test.each([
  ['today', at(7, 9, 5), '09:05'],
  ['midnight', at(7, 0, 0), '00:00'],
  ['later today, by a clock that is ahead', at(7, 18, 30), '18:30'],
  ['three days ago', at(4, 21, 0), 'Wed 21:00'],
  ['six days and a minute ago', at(1, 14, 59), 'Mar 1, 2026'],
  ['tomorrow', at(8, 9, 5), 'Mar 8, 2026'],
  ['no time', null, null],
  ['no date', 'soon', null],
  ['a time that was never set', new Date(0).toISOString(), null],
])('formatSessionTime: %s', (_, iso, expected) => {
  expect(formatSessionTime(iso, now)).toBe(expected)
})
