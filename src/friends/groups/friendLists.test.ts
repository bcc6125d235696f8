import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { friendsApi } from '../../services/api'
import type { Friend, FriendGroup } from '../../services/records/friends'
import { createFriendLists } from './friendLists'

/** The server, which answers each call when the test says so. */
function server() {
  const friends = new Set(['a', 'b', 'c'])
  const members = new Set(['a', 'b'])
  const waiting: { name: string; go(refused?: boolean): Promise<void> }[] = []
  const held = (name: string, effect: () => unknown) => () =>
    new Promise<never>((resolve, reject) => {
      waiting.push({
        name,
        async go(refused = false) {
          waiting.splice(
            waiting.findIndex(call => call.name === name),
            1,
          )
          if (refused) reject(new Error('refused'))
          else resolve(effect() as never)
          await new Promise(done => setTimeout(done))
        },
      })
    })
  const list = async () => ({ friends: [...friends].map(id => ({ id }) as Friend) })
  vi.spyOn(friendsApi, 'list').mockImplementation(list)
  vi.spyOn(friendsApi, 'groups').mockImplementation(async () => ({
    groups: [{ id: 'g', name: 'g', sharing: 'private', member_ids: [...members] } as FriendGroup],
  }))
  vi.spyOn(friendsApi, 'addGroupMember').mockImplementation((_, id) =>
    held(`add ${id}`, () => members.add(id))(),
  )
  vi.spyOn(friendsApi, 'removeGroupMember').mockImplementation((_, id) =>
    held(`remove ${id}`, () => members.delete(id))(),
  )
  return {
    leave: (id: string) => held(`leave ${id}`, () => friends.delete(id)),
    answer: async (name: string, refused?: boolean) => {
      await vi.waitFor(() => expect(waiting.map(call => call.name)).toContain(name))
      await waiting.find(call => call.name === name)!.go(refused)
    },
    asked: () => waiting.map(({ name }) => name),
  }
}

let failed: ReturnType<typeof vi.fn<(error: unknown) => void>>
beforeEach(() => {
  failed = vi.fn()
})
afterEach(() => vi.restoreAllMocks())

async function start() {
  const calls = server()
  const lists = createFriendLists(failed)
  await lists.load()
  const friends = () =>
    lists
      .get()!
      .friends.map(({ id }) => id)
      .join('')
  const members = () => [...lists.get()!.groups[0]!.member_ids].sort().join('')
  return { ...calls, lists, friends, members }
}

test('a friend who is removed stays away from lists asked for meanwhile, and comes back with a refusal', async () => {
  const { lists, leave, answer, friends, members } = await start()
  const removal = lists.takeOut('a', leave('a'))
  await lists.load()
  expect([friends(), members()]).toEqual(['bc', 'b'])
  await answer('leave a', true)
  expect(await removal).toBe(false)
  expect([friends(), members()]).toEqual(['abc', 'ab'])
  expect(failed).toHaveBeenCalledOnce()
})

test('of two who are removed at once the one who can’t be stays, though no new list comes', async () => {
  const { lists, answer, friends, leave } = await start()
  void lists.takeOut('a', leave('a'))
  const refused = lists.takeOut('b', leave('b'))
  vi.spyOn(friendsApi, 'list').mockRejectedValue(new Error('offline'))
  await answer('leave a')
  expect(friends()).toBe('c')
  await answer('leave b', true)
  await refused
  expect(friends()).toBe('bc')
})

test('a refused member takes back no other change', async () => {
  const { lists, answer, members } = await start()
  void lists.setMember('g', 'c', true)
  void lists.setMember('g', 'a', false)
  expect(members()).toBe('bc')
  await answer('add c', true)
  expect(members()).toBe('b')
  await lists.load() // the server still has a
  expect(members()).toBe('b')
  await answer('remove a')
  expect(members()).toBe('b')
})

test('on, off and on again ends as it was chosen last, one call after the other', async () => {
  const { lists, answer, asked, members } = await start()
  void lists.setMember('g', 'c', true)
  void lists.setMember('g', 'c', false)
  expect(asked()).toEqual(['add c'])
  await answer('add c')
  void lists.setMember('g', 'c', true)
  await answer('remove c')
  await answer('add c')
  await vi.waitFor(() => expect(asked()).toEqual([]))
  expect(members()).toBe('abc')
})

test('a new group outlives a list that was asked for before it was made', async () => {
  const { lists } = await start()
  const groupIds = () => lists.get()!.groups.map(({ id }) => id)
  const [old, made] = [lists.get()!.groups, { id: 'new', name: 'new', member_ids: ['a'] } as FriendGroup]
  let answerOld = (_: { groups: FriendGroup[] }) => {}
  const asking = vi.spyOn(friendsApi, 'groups')
  asking.mockImplementationOnce(() => new Promise(resolve => (answerOld = resolve)))
  asking.mockResolvedValue({ groups: [...old, made] })
  const loading = lists.load()
  lists.learn(({ groups }) => ({ groups: [...groups, made] }))
  answerOld({ groups: [...old] })
  await loading
  expect(groupIds()).toEqual(['g', 'new'])
})
