import { expect, test } from 'vitest'
import type { FriendGroup } from '../../services/records/friends'
import { runResets } from '../../services/resets'
import { rememberPicks, takePicks } from './pendingPicks'
import { taggingPlan, tagOptions } from './tagOptions'

const NAMES = {
  close: 'Close friends',
  coffee: 'Coffee friends',
  hiking: 'Hiking friends',
  sports: 'Sports friends',
  work: 'Work',
  family: 'Family',
}
const group = (id: string, name: string, member_ids: string[]): FriendGroup => ({
  id,
  name,
  member_ids,
  sharing: 'private',
})

test('presets find the user’s own groups; a plan makes, adds and removes only what differs', () => {
  const groups = [
    group('g1', ' coffee FRIENDS', ['a']),
    group('g2', 'Chess', ['f']),
    group('g3', 'Family', ['f']),
  ]
  const options = tagOptions(groups, NAMES)
  expect(options.map(({ key, group }) => [key, group?.id ?? null])).toEqual([
    ['preset:close', null],
    ['preset:coffee', 'g1'],
    ['preset:hiking', null],
    ['preset:sports', null],
    ['preset:work', null],
    ['preset:family', 'g3'],
    ['g2', 'g2'],
  ])
  const picked = ['preset:work', 'preset:coffee', 'preset:family']
  expect(taggingPlan(options, picked, 'f')).toEqual({ create: ['Work'], add: ['g1'], remove: ['g2'] })

  // saved half-way: the next attempt makes no second group
  const later = tagOptions([...groups, group('g4', 'Work', ['f'])], NAMES)
  expect(taggingPlan(later, picked, 'f').create).toEqual([])
})

test('picks are held for a day, for one taking and for one user', () => {
  const day = 24 * 60 * 60 * 1000
  rememberPicks('a', ['x', 'x', 'y'], 0)
  rememberPicks('b', ['x'], 0)
  expect([takePicks('a', day), takePicks('a', day), takePicks('b', day + 1)]).toEqual([['x', 'y'], [], []])
  rememberPicks('a', ['x'])
  rememberPicks('a', [])
  rememberPicks('b', ['x'])
  runResets()
  expect([takePicks('a'), takePicks('b')]).toEqual([[], []])
})
