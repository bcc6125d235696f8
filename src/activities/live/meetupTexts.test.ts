import { beforeAll, expect, test } from 'vitest'
import { initI18n, t } from '../../i18n/i18n'
import type { RoutePerson } from '../../location/map/routeLines'
import type { MemberRoute } from '../../location/travel/useDrivingRoutes'
import type { MeetState } from '../../services/records/socket'
import { metText, statusText } from './meetupTexts'

beforeAll(() => initI18n())

const meet = (met_count: number, total: number): MeetState => ({
  met_count,
  total,
  complete: met_count === total,
  met: {},
})

test.each<[string, MeetState | null, string | null]>([
  ['nothing known', null, null],
  ['nobody yet', meet(0, 3), null],
  ['the others have left', meet(1, 1), null],
  ['some', meet(2, 3), 'Warming up: 2 of 3 together'],
  ['both', meet(2, 2), 'You found each other! Enjoy'],
  ['everybody', meet(3, 3), 'Squad complete! All 3 are here'],
])('who has met: %s', (_, state, text) => {
  expect(metText(t, state)).toBe(text)
})

const route: MemberRoute = { coordinates: [], distance_m: 1240, duration_s: 900, mode: 'walking' }
const line = { distanceM: 950 } as RoutePerson
const rough = { ...line, approximate: true }

test.each<[string, Parameters<typeof statusText>[1], string | null]>([
  [
    'there, whatever the way',
    { arrivedAt: new Date(2026, 4, 1, 12, 5).toISOString(), hasTarget: true, route, line },
    'Arrived (12:05)',
  ],
  ['on the road', { hasTarget: true, route, line }, '1.2 km on foot · ~15 min'],
  ['no road known', { hasTarget: true, line }, '950 m as the crow flies'],
  ['only roughly there', { hasTarget: true, line: rough }, '950 m as the crow flies (approximate)'],
  ['not found yet', { hasTarget: true }, 'Waiting for location'],
  ['nowhere to go', { hasTarget: false }, null],
])('how far somebody is: %s', (_, known, text) => {
  expect(statusText(t, known)).toBe(text)
})
