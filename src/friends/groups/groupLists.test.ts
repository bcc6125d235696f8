import { expect, test } from 'vitest'
import type { Friend, FriendGroup } from '../../services/records/friends'
import { audienceFields, chipAction, filterFriends, keepExisting, searchable, toggleId } from './groupLists'

test.each([
  ['somebody new, also to a shared group', 'internal', ['a'], 'b', 'add'],
  ['a member of a shared group', 'internal', ['a', 'b'], 'a', 'blocked_shared'],
  ['the last one', 'private', ['a'], 'a', 'blocked_min'],
  ['one of two', 'private', ['a', 'b'], 'a', 'remove'],
] as const)('chipAction: %s', (_, sharing, member_ids, id, action) => {
  expect(chipAction({ sharing, member_ids: [...member_ids] }, id)).toBe(action)
})

test('who sees an activity', () => {
  const groupIds = ['a', 'b', 'a']
  expect(audienceFields({ visibility: 'public', groupIds, allowNominations: true })).toEqual({})
  expect(audienceFields({ visibility: 'friends', groupIds: [], allowNominations: false })).toEqual({
    visibility: 'friends',
  })
  expect(audienceFields({ visibility: 'friends', groupIds, allowNominations: true })).toEqual({
    visibility: 'friends',
    visible_group_ids: ['a', 'b'],
    allow_nominations: true,
  })
})

test('friends by name and group; a group that is gone has nobody', () => {
  const friends = searchable([
    { id: '1', display_name: 'Noa' },
    { id: '2', display_name: null },
    { id: '3', display_name: 'Noam' },
  ] as Friend[])
  const groups = [{ id: 'g', member_ids: ['2', '3'] }] as FriendGroup[]
  const found = (query: string, group: string | null) =>
    filterFriends(friends, groups, query, group).map(f => f.id)
  expect([found(' NOA ', null), found('', 'g'), found('noa', 'g'), found('', 'gone')]).toEqual([
    ['1', '3'],
    ['2', '3'],
    ['3'],
    [],
  ])
  expect([toggleId(['a', 'b', 'a'], 'a'), toggleId(['a'], 'c'), keepExisting(['x', 'g'], groups)]).toEqual([
    ['b'],
    ['a', 'c'],
    ['g'],
  ])
})
