import { beforeAll, expect, test } from 'vitest'
import { initI18n, t } from '../../i18n/i18n'
import { ApiError } from '../../services/client'
import { nominatableFriends, nominationErrorText } from './nominationRules'

beforeAll(initI18n)

test.each([
  ['the other plan', new ApiError(409, 'activity_time_overlap'), /^You already have an activity/],
  ['the full activity', new ApiError(409, 'group_full'), 'The activity is full'],
  ['the friend', new ApiError(409, 'age_incompatible'), "Your friend can't be invited to this activity"],
  ['an end meanwhile', new ApiError(404, 'intent_not_found'), 'The invitation is no longer valid'],
  ['the connection', new ApiError(0, 'network_error'), /^Can't reach the server/],
  ['nothing that is known', new ApiError(500, 'toString'), /^Something went wrong/],
])('a refusal names %s', (_, error, text) => {
  expect(nominationErrorText(t, error)).toMatch(text)
})

test('nobody is proposed who is in already', () => {
  const friends = ['ann', 'ben', 'cat', 'dan'].map(id => ({ id }))
  expect(nominatableFriends(friends, { ownerId: 'ben', memberIds: ['dan'] }).map(({ id }) => id)).toEqual([
    'ann',
    'cat',
  ])
})
