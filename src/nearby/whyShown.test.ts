import { expect, test } from 'vitest'
import { type Shown, whyShown } from './whyShown'

const now = Date.parse('2026-05-01T12:00:00Z')
const inMinutes = (minutes: number) => new Date(now + minutes * 60_000).toISOString()

test.each<[string, Omit<Shown, 'now'>, string[]]>([
  ['nothing but the filters', { startsAt: inMinutes(181), distanceM: 3001 }, ['filters']],
  ['just soon and near enough', { startsAt: inMinutes(180), distanceM: 3000 }, ['soon', 'near', 'filters']],
  ['running already', {}, ['soon', 'filters']],
  ['a start that can’t be read', { startsAt: 'later' }, ['filters']],
  ['no tags', { matchTags: [], startsAt: 'later' }, ['filters']],
])('whyShown: %s', (_, shown, keys) => {
  expect(whyShown({ ...shown, now }).map(({ key }) => key)).toEqual(keys)
})

test('three tags say enough', () => {
  const [interest] = whyShown({ matchTags: ['tea', 'books', 'sea', 'chess'], now })
  expect(interest).toEqual({ key: 'interest', tags: 'tea, books, sea' })
})
