import { afterEach, expect, test, vi } from 'vitest'
import { chatsApi } from '../../services/api'
import { runResets } from '../../services/resets'
import { setActiveChatRoom } from './onScreen'
import { markRoomRead, markRoomUnread, refreshUnreadChats, unreadBadge, unreadRooms } from './unreadChats'

vi.mock('../../platform/log')

const ask = vi.spyOn(chatsApi, 'unread')
const answer = (...room_ids: string[]) => ask.mockResolvedValueOnce({ room_ids })
const marked = () => [...unreadRooms()].sort()
afterEach(() => {
  runResets()
  ask.mockReset()
})

test.each([
  [-3, undefined],
  [0, undefined],
  [9, '9'],
  [10, '9+'],
])('unreadBadge(%i)', (count, expected) => {
  expect(unreadBadge(count)).toBe(expected)
})

test('a refresh brings what the server knows, but not over what was learnt meanwhile', async () => {
  markRoomUnread('old')
  answer('a', 'b')
  const refreshes = [refreshUnreadChats(), refreshUnreadChats()]
  markRoomRead('a')
  markRoomUnread('c')
  await Promise.all(refreshes)
  expect(marked()).toEqual(['b', 'c'])
  expect(ask).toHaveBeenCalledTimes(1)

  ask.mockRejectedValueOnce(new Error('offline'))
  await refreshUnreadChats()
  expect(marked()).toEqual(['b', 'c'])
  answer()
  await refreshUnreadChats()
  expect(marked()).toEqual([])
})

test('who asks while another question is being lost gets an answer all the same', async () => {
  ask.mockRejectedValueOnce(new Error('offline'))
  answer('a')
  await Promise.all([refreshUnreadChats(), refreshUnreadChats()])
  expect(marked()).toEqual(['a'])
})

test('the chat that somebody looks at is never unread', async () => {
  const leave = setActiveChatRoom('a')
  markRoomUnread('a')
  answer('a', 'b')
  await refreshUnreadChats()
  expect(marked()).toEqual(['b'])
  leave()
  markRoomUnread('a')
  expect(marked()).toEqual(['a', 'b'])
})

test('what the phone shows of a chat goes when it is opened, and what came meanwhile when it is left', () => {
  const cleared = () => __platform.calls.filter(({ op }) => op === 'clearChat').map(({ args }) => args)
  __platform.calls = []
  const leave = setActiveChatRoom('a')
  expect(cleared()).toEqual([['a']])
  leave()
  expect(cleared()).toEqual([['a'], ['a']])
})

test('what was asked for before a sign-out marks nothing for the next user', async () => {
  answer('mine')
  const late = refreshUnreadChats()
  runResets()
  answer('theirs')
  await Promise.all([late, refreshUnreadChats()])
  expect(marked()).toEqual(['theirs'])
})
