import { beforeAll, expect, test } from 'vitest'
import { initI18n, setLanguagePreference } from '../i18n/i18n'
import type { Friend, FriendGroup } from '../services/records/friends'
import { parseFriendSort, rankGroups, sortFriends } from './friendOrder'
import { applyPresence, lastSeenText } from './presence'

beforeAll(async () => {
  await initI18n()
  await setLanguagePreference('en')
})

const friend = (id: string, part: Partial<Friend> = {}): Friend => ({
  id,
  display_name: id,
  avatar_url: null,
  online: false,
  last_seen_at: null,
  birthday_today: false,
  ...part,
})
const ids = (items: { id: string }[]) => items.map(({ id }) => id).join(' ')
const day = (date: number, hour = 12, minute = 0) => new Date(2026, 5, date, hour, minute)

test('A-Z by language and number; who has no name comes last', () => {
  const friends = [
    friend('x', { display_name: null }),
    friend('d', { display_name: 'Dan 10' }),
    friend('e', { display_name: 'dán 2' }),
    friend('b', { display_name: 'Dan 2' }),
  ]
  expect(ids(sortFriends(friends, 'alpha', 'en'))).toBe('b e d x')
})

test('popular: messages, then meetups, then the last message; newest: since when, else the last meetup', () => {
  const friends = [
    friend('quiet'),
    friend('old', { messages: 5, last_message_at: day(1).toISOString() }),
    friend('fresh', {
      messages: 5,
      last_message_at: day(2).toISOString(),
      last_met_at: day(9).toISOString(),
    }),
    friend('met', { messages: 5, meetups: 1, friends_since: day(3).toISOString() }),
  ]
  expect(ids(sortFriends(friends, 'most_talked', 'en'))).toBe('met fresh old quiet')
  expect(ids(sortFriends(friends, 'recent', 'en'))).toBe('fresh met old quiet')
})

test('groups by use and by what one has to do with their members', () => {
  const group = (name: string, part: Partial<FriendGroup>): FriendGroup => ({
    id: name,
    name,
    member_ids: [],
    sharing: 'private',
    ...part,
  })
  const friends = [friend('a', { messages: 5, meetups: 1 })]
  const groups = [
    group('never', {}),
    group('lately', { last_used_at: day(2).toISOString() }),
    group('27', { use_count: 2, member_ids: ['gone'], last_used_at: day(9).toISOString() }),
    group('28', { use_count: 2, member_ids: ['a'] }),
  ]
  expect(ids(rankGroups(groups, friends, 'en'))).toBe('28 27 lately never')
})

test.each([
  ['alpha', 'alpha'],
  ['recent:asc', 'recent'],
  ['nearest', 'most_talked'],
  [null, 'most_talked'],
])('the stored order %s reads as %s', (stored, sort) => {
  expect(parseFriendSort(stored)).toBe(sort)
})

const now = day(20, 1)
test.each([
  ['online', { online: true, last_seen_at: null }, 'Online now'],
  ['unknown', { online: false, last_seen_at: null }, null],
  ['unreadable', { online: false, last_seen_at: 'soon' }, null],
  [
    'a clock that runs ahead',
    { online: false, last_seen_at: day(20, 2).toISOString() },
    'Last seen just now',
  ],
  ['over midnight', { online: false, last_seen_at: day(20, 0, 1).toISOString() }, 'Last seen 59 minutes ago'],
  ['last night', { online: false, last_seen_at: day(19, 22).toISOString() }, 'Last seen yesterday at 22:00'],
  ['six days', { online: false, last_seen_at: day(14, 8, 5).toISOString() }, 'Last seen Sunday at 08:05'],
  ['a week', { online: false, last_seen_at: day(13, 8).toISOString() }, 'Last seen on 13.06.26'],
])('lastSeenText: %s', (_, seen, text) => {
  expect(lastSeenText(seen, now.getTime())).toBe(text)
})

test('a presence changes its friend alone, and keeps the last time when it brings none', () => {
  const friends = [friend('a', { online: true, last_seen_at: 'then' }), friend('b')]
  expect(applyPresence(friends, { user_id: 'x', online: true })).toBe(friends)
  const [a, b] = applyPresence(friends, { user_id: 'a', online: false, last_seen_at: null })
  expect([a, b]).toEqual([{ ...friends[0], online: false }, friends[1]])
})
