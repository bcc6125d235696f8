import { expect, test } from 'vitest'
import type { Intent } from '../services/records/activities'
import {
  cardsOf,
  distancesFrom,
  EVERYTHING,
  type Narrowing,
  narrow,
  nearbyWindow,
  openActivities,
  withCategory,
  withSelected,
} from './feedRules'

const NOW = Date.UTC(2026, 5, 10, 12)
const HERE = { lat: 32, lng: 34.7 }
const north = (km: number) => ({ ...HERE, lat: HERE.lat + km / 111.195 })
const inMinutes = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()

const activity = (id: string, km: number, part: Partial<Intent> = {}) =>
  ({
    id,
    user_id: 'somebody',
    activity_type: 'coffee',
    ...north(km),
    created_at: inMinutes(-60),
    starts_at: inMinutes(120),
    spots_left: 2,
    ...part,
  }) as Intent

const me = { userId: 'me', dismissed: new Set(['dismissed']) }
const openFrom = (position: typeof HERE | null, intents: Intent[]) =>
  openActivities(intents, distancesFrom(position, intents), me, NOW).map(({ id }) => id)

test('only what can still be joined is offered', () => {
  const started = (minutesAgo: number) => ({ starts_at: inMinutes(-minutesAgo) })
  const intents = [
    activity('good', 5),
    activity('mine', 1, { user_id: 'me' }),
    activity('dismissed', 1),
    activity('full', 1, { spots_left: 0 }),
    activity('places unknown', 1, { spots_left: undefined }),
    activity('begun 9 minutes ago', 0, started(9)),
    activity('begun 10 minutes ago', 0, started(10)),
    activity('too far to be there in time', 8, started(0)),
    activity('host too far away', 21, {
      destination_name: 'Here',
      destination_lat: 32,
      destination_lng: 34.7,
    }),
    activity('without a time', 1, { starts_at: undefined, created_at: undefined }),
  ]
  expect(openFrom(HERE, intents)).toEqual(['good', 'places unknown', 'without a time'])
  // nobody knows where the user is, so nothing is too far away
  expect(openFrom(null, intents)).toEqual([
    'good',
    'places unknown',
    'begun 9 minutes ago',
    'too far to be there in time',
    'host too far away',
    'without a time',
  ])
})

const intents = [
  activity('a', 1.02),
  activity('b', 2.34, { activity_type: 'walk' }),
  activity('c', 5),
  activity('d', 7.96, { activity_type: 'walk' }),
]
const distances = distancesFrom(HERE, intents)
function look(narrowing: Narrowing) {
  const { destination, host, categories, total, shown } = narrow(intents, distances, true, narrowing)
  return {
    radii: [destination.radiusM, destination.topM, host.radiusM],
    chips: [`all ${total}`, ...categories.map(({ key, count }) => `${key} ${count}`)].join(),
    shown: shown.map(({ id }) => id).join(''),
  }
}
const ranges = (name: 'destination' | 'host', live: number, committed: number | null): Narrowing => ({
  ...EVERYTHING,
  [name]: { live, committed },
})

test.each<[string, Narrowing, ReturnType<typeof look>]>([
  [
    'nothing chosen hides nothing',
    EVERYTHING,
    { radii: [8000, 8000, 20_000], chips: 'all 4,coffee 2,walk 2', shown: 'abcd' },
  ],
  [
    'a category reaches as far as its own farthest',
    withCategory(EVERYTHING, 'coffee'),
    { radii: [5000, 8000, 20_000], chips: 'all 4,coffee 2,walk 2', shown: 'ac' },
  ],
  [
    'a selected activity comes first and hides what is farther away',
    withSelected(EVERYTHING, 'b'),
    { radii: [2400, 8000, 20_000], chips: 'all 4,coffee 2,walk 2', shown: 'ba' },
  ],
  [
    'while a finger moves the cards follow, the counts do not',
    ranges('destination', 3000, null),
    { radii: [3000, 8000, 20_000], chips: 'all 4,coffee 2,walk 2', shown: 'ab' },
  ],
  [
    'once it is lifted both do',
    ranges('destination', 2000, 2000),
    { radii: [2000, 8000, 20_000], chips: 'all 1,coffee 1', shown: 'a' },
  ],
  [
    'hosts have a range of their own',
    ranges('host', 6000, 6000),
    { radii: [8000, 8000, 6000], chips: 'all 3,coffee 2,walk 1', shown: 'abc' },
  ],
  [
    'the chosen category keeps its chip when a range hides all of it',
    { ...ranges('host', 2000, 2000), category: 'walk' },
    { radii: [8000, 8000, 2000], chips: 'all 1,coffee 1,walk 0', shown: '' },
  ],
])('narrow: %s', (_, narrowing, expected) => {
  expect(look(narrowing)).toEqual(expected)
})

test('another category or selection lets go of the destination range, and a second press of the selection', () => {
  const moved = { ...ranges('destination', 2000, 2000), host: { live: 9000, committed: 9000 } }
  expect(withCategory({ ...moved, selectedId: 'a' }, 'walk')).toEqual({
    ...EVERYTHING,
    category: 'walk',
    host: moved.host,
  })
  expect(withSelected(withSelected(moved, 'a'), 'a')).toEqual({ ...EVERYTHING, host: moved.host })
})

test('without a position there is no range', () => {
  const { destination, host, shown } = narrow(intents, distancesFrom(null, intents), false, EVERYTHING)
  expect([destination, host]).toEqual([
    { topM: null, radiusM: null },
    { topM: null, radiusM: null },
  ])
  expect(shown).toHaveLength(4)
})

test('a day runs from midnight to midnight, "now" for a minute', () => {
  const now = new Date(2026, 5, 10, 15, 30)
  expect(nearbyWindow(now, 7)).toEqual({ from: new Date(2026, 5, 17), to: new Date(2026, 5, 18) })
  const { from, to } = nearbyWindow(now, 'now')
  expect([from, to.getTime() - from.getTime()]).toEqual([now, 60_000])
})

test('whoever has asked to join finds the card where it was, unless they want it gone or look for something else', () => {
  const listed = ['a', 'b', 'c'].map(id => activity(id, 1))
  const kept = (id: string, place: number, part: Partial<Intent> = {}, isJoining = false) => ({
    intent: activity(id, 1, { expires_at: inMinutes(180), ...part }),
    place,
    isJoining,
    isGone: false,
  })
  const cards = (...all: ReturnType<typeof kept>[]) =>
    cardsOf(listed, all, { ...me, category: 'coffee', now: NOW }).map(({ id }) => id)
  expect(cards(kept('b', 0), kept('full', 1), kept('d', 2))).toEqual(['a', 'full', 'd', 'b', 'c'])
  const over = { expires_at: inMinutes(-1) }
  expect(
    cards(kept('dismissed', 0), kept('over', 0, over), kept('tea', 0, { activity_type: 'beer' })),
  ).toEqual(['a', 'b', 'c'])
  expect(cards(kept('taken over', 0, { user_id: 'me' }))).toEqual(['a', 'b', 'c'])
  expect(cards(kept('over', 2, over, true))).toEqual(['a', 'b', 'over', 'c'])
})
