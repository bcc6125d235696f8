import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '../../platform/storage'
import { friendsApi } from '../../services/api'
import { ApiError, onChange } from '../../services/client'
import type { FriendGroup } from '../../services/records/friends'
import { runResets } from '../../services/resets'
import { reply, serve } from '../../services/scriptedServer'
import { setAuthSession } from '../../services/tokens'
import { welcome, welcomeMissed } from './acceptances'
import { carryOut } from './assignGroups'
import { onFriendTagging } from './friendTagging'
import { peoplePicked, picksFor, rememberPicks } from './pendingPicks'
import { taggingPlan, tagOptions } from './tagOptions'

vi.mock('../../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../../platform/log')

afterEach(() => {
  vi.restoreAllMocks()
  setAuthSession(null)
  runResets()
  localStorage.clear()
})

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

const DAY_MS = 24 * 60 * 60 * 1000

test('picks are held for a day and for one user', async () => {
  rememberPicks('a', ['x', 'x', 'y'], 0)
  expect([await picksFor('a', DAY_MS), await picksFor('a', DAY_MS + 1)]).toEqual([['x', 'y'], []])
  rememberPicks('a', [])
  rememberPicks('b', ['x'])
  expect(await peoplePicked()).toEqual(['b'])

  rememberPicks('b', ['y'])
  runResets()
  expect(await peoplePicked()).toEqual([])
  expect(await storage.get('mevra.pendingPicks')).not.toContain('y') // it would be the next user's
})

test('what is picked after the app has started anew joins what was picked before', async () => {
  rememberPicks('a', ['x'])
  await peoplePicked()
  vi.resetModules()
  const anew = await import('./pendingPicks')
  anew.rememberPicks('b', ['y'])
  expect(await anew.picksFor('a')).toEqual(['x'])
  expect(await anew.peoplePicked()).toEqual(['a', 'b'])
})

test('what is stored and no pick costs no other one', async () => {
  vi.resetModules()
  const stored = [1, ['c', null], ['a', { groupIds: ['x'], at: Date.now() }]]
  await storage.set('mevra.pendingPicks', JSON.stringify(stored))
  expect(await (await import('./pendingPicks')).peoplePicked()).toEqual(['a'])
})

/** The server, with the groups that the user still has; and whom the user has been asked about. */
function acceptances() {
  const added: string[] = []
  vi.spyOn(friendsApi, 'groups').mockResolvedValue({ groups: [group('x', 'X', []), group('y', 'Y', [])] })
  vi.spyOn(friendsApi, 'card').mockRejectedValue(new ApiError(500, 'unknown_error'))
  vi.spyOn(friendsApi, 'status').mockImplementation(async ids => ({
    statuses: Object.fromEntries(ids.map(id => [id, id === 'declined' ? 'none' : 'friends'])),
  }))
  const add = vi.spyOn(friendsApi, 'addGroupMember').mockImplementation(async (groupId, friendId) => {
    added.push(`${friendId} ${groupId}`)
    return null
  })
  const asked: string[] = []
  onTestFinished(onFriendTagging(({ id }) => asked.push(id)))
  return { added, asked, add }
}
const accepted = (id: string) => welcome({ friend: { id, display_name: null } })

test('an acceptance fills the groups that are left, and once, however often it is told', async () => {
  const { added, asked } = acceptances()
  rememberPicks('told', ['x', 'deleted', 'y'])
  rememberPicks('missed', ['x'])
  await Promise.all([accepted('told'), welcomeMissed()])
  await Promise.all([accepted('told'), accepted('missed'), welcomeMissed()])
  expect(added.sort()).toEqual(['missed x', 'told x', 'told y'])
  expect(asked).toEqual([])
})

test('whoever is removed, asked again and accepts again at once is put into what was chosen anew', async () => {
  const { added, asked } = acceptances()
  rememberPicks('a', ['x'])
  await accepted('a')
  rememberPicks('a', ['y'])
  await accepted('a')
  expect([added, asked]).toEqual([['a x', 'a y'], []])
})

test('after a day the user is asked, if they have accepted; after a refusal too', async () => {
  const { added, asked, add } = acceptances()
  const longAgo = Date.now() - 2 * DAY_MS
  rememberPicks('declined', ['x'], longAgo)
  rememberPicks('late', ['x'], longAgo)
  await welcomeMissed()
  expect(asked).toEqual(['late'])
  expect(await peoplePicked()).toEqual([])

  rememberPicks('full', ['x'])
  add.mockRejectedValueOnce(new ApiError(409, 'not_allowed'))
  await accepted('full')
  expect([added, asked]).toEqual([[], ['late', 'full']])
})

test('without a network, or after somebody else has signed in, nobody is asked; the next comeback fills the groups', async () => {
  const { added, asked, add } = acceptances()
  rememberPicks('a', ['x', 'y'])
  add.mockRejectedValueOnce(new ApiError(0, 'network_error'))
  await accepted('a')
  expect(added).toEqual([])
  await welcomeMissed()
  expect(added).toEqual(['a x', 'a y'])

  rememberPicks('b', ['x', 'y'])
  add.mockImplementationOnce(async () => {
    setAuthSession({ userId: 'next', token: 't', refreshToken: null, expiresAt: 0 })
    runResets()
    return null
  })
  await accepted('b')
  expect([added.length, asked]).toEqual([2, []])
})

test('what takes several steps is told once', async () => {
  acceptances()
  const told = vi.fn()
  onTestFinished(onChange(told))
  const sent = serve(() => reply(201, {}))
  await carryOut({ create: ['A', 'B', 'C'], add: [], remove: ['x'] }, 'a')
  expect([sent.length, told.mock.calls]).toEqual([4, [['friends']]])
})
