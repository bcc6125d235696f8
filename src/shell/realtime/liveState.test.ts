import { expect, test, vi } from 'vitest'
import { addUnsent, newRow, unsentIn } from '../../chat/session/outbox'
import { markRoomUnread, unreadRooms } from '../../chat/unread/unreadChats'
import { chatApi, joinApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { JoinRequest } from '../../services/records/joining'
import { setAuthSession } from '../../services/tokens'
import type { JoinLists } from './joinRequests'
import { createLiveState } from './liveState'
import { getEndedEarly } from './meetupEnded'

const LATER = new Date(Date.now() + 3_600_000).toISOString()

function request(id: string, status: JoinRequest['status'] = 'pending', owner = 'me'): JoinRequest {
  return {
    id,
    intent_id: `activity of ${id}`,
    status,
    owner: { id: owner, display_name: null, avatar_url: null },
    requester: { id: owner === 'me' ? 'somebody' : 'me', display_name: null, avatar_url: null },
    expires_at: LATER,
    activity_type: 'coffee',
    max_participants: 4,
  }
}

/** The server's lists, which arrive when the test says so. */
function heldLists() {
  const arrivals: ((incoming: JoinRequest[]) => void)[] = []
  vi.spyOn(chatApi, 'hidden').mockResolvedValue({ rooms: [] })
  vi.spyOn(joinApi, 'list').mockImplementation(
    () =>
      new Promise(resolve => {
        arrivals.push(incoming => resolve({ incoming, outgoing: [] }))
      }),
  )
  return arrivals
}

test('lists that were asked for before an event are dropped, and asked for again', async () => {
  const arrivals = heldLists()
  const live = createLiveState('me')
  const loaded = live.reload()
  await vi.waitFor(() => expect(arrivals).toHaveLength(1))
  live.upsert(request('new'))
  arrivals[0]!([request('old')])
  await vi.waitFor(() => expect(arrivals).toHaveLength(2))
  expect(live.get().incoming).toEqual([request('new')])

  void live.reload() // joins the one that is under way, which then asks once more
  arrivals[1]!([])
  await vi.waitFor(() => expect(arrivals).toHaveLength(3))
  arrivals[2]!([request('new'), request('old')])
  await loaded
  expect(live.get().incoming).toEqual([request('new'), request('old')])
  expect(arrivals).toHaveLength(3)
})

test('a failed reload changes nothing, and the next one works', async () => {
  const arrivals = heldLists()
  const live = createLiveState('me')
  live.upsert(request('new'))
  vi.mocked(joinApi.list).mockRejectedValueOnce(new Error('offline'))
  await live.reload()
  expect(live.get().incoming).toEqual([request('new')])
  const loaded = live.reload()
  await vi.waitFor(() => expect(arrivals).toHaveLength(1))
  arrivals[0]!([])
  await loaded
  expect(live.get().incoming).toEqual([])
})

test.each(['incoming', 'outgoing'])('a server that names no %s requests has none', async missing => {
  const live = createLiveState('me')
  vi.spyOn(chatApi, 'hidden').mockResolvedValue({ rooms: [] })
  const lists = { incoming: [], outgoing: [], [missing]: undefined } as JoinLists
  vi.spyOn(joinApi, 'list').mockResolvedValue(lists)
  await live.reload()
  expect(live.get()).toMatchObject({ incoming: [], outgoing: [] })
})

test.each([
  ['accepted', 'left'],
  ['pending', undefined],
] as const)('leaving a request that was %s ends a meetup: %s', async (status, reason) => {
  const live = createLiveState('me')
  live.upsert(request('mine', status, 'host'))
  vi.spyOn(joinApi, 'leave').mockResolvedValue(request('mine', 'cancelled', 'host'))
  await live.leave('activity of mine')
  expect(live.get().endedMeetup?.reason).toBe(reason)
  expect(live.get().outgoing).toEqual([request('mine', 'cancelled', 'host')])
})

test('somebody who leaves and is accepted again takes part, until it is cancelled', async () => {
  const live = createLiveState('me')
  const asked = () => !getEndedEarly().has('activity of mine')
  live.upsert(request('mine', 'accepted', 'host'))
  vi.spyOn(joinApi, 'leave').mockResolvedValue(request('mine', 'cancelled', 'host'))
  await live.leave('activity of mine')
  expect(asked()).toBe(false)
  const again = { ...request('mine', 'accepted', 'host'), id: 'second' }
  live.upsert(again)
  expect([asked(), live.get().endedMeetup]).toEqual([true, null])

  const intent_id = 'activity of mine'
  const cancelled = { room_id: intent_id, intent_id, reason: 'cancelled', ended_by: 'host', ended_at: LATER }
  live.endMeetup(cancelled)
  live.upsert(again) // the reply to a call of before
  expect(live.get().endedMeetup).toEqual(cancelled)
})

test('a deleted chat stays away, also when an older answer still has it', async () => {
  const arrivals = heldLists()
  const live = createLiveState('me')
  const loaded = live.reload()
  vi.spyOn(chatApi, 'deleteChat').mockRejectedValueOnce(new Error('offline')).mockResolvedValue(null)
  await expect(live.deleteChat('room', 'me')).rejects.toThrow('offline')
  expect(live.get().hiddenRooms).toEqual(new Set())
  await live.deleteChat('room', 'me')

  vi.mocked(chatApi.hidden).mockResolvedValue({ rooms: [{ room_id: 'room' }, { room_id: 'long ago' }] })
  arrivals[0]!([]) // asked for while the chat was there
  await vi.waitFor(() => expect(arrivals).toHaveLength(2))
  expect(live.get().hiddenRooms).toEqual(new Set(['room']))
  arrivals[1]!([])
  await loaded
  expect(live.get().hiddenRooms).toEqual(new Set(['room', 'long ago']))
})

test('a chat whose deletion had no answer is gone if the server says so', async () => {
  const live = createLiveState('me')
  vi.spyOn(joinApi, 'list').mockResolvedValue({ incoming: [], outgoing: [] })
  vi.spyOn(chatApi, 'deleteChat').mockRejectedValue(new ApiError(0, 'network_error'))
  const hidden = vi.spyOn(chatApi, 'hidden').mockResolvedValue({ rooms: [] })
  await expect(live.deleteChat('room', 'me')).rejects.toThrow('network_error')
  hidden.mockResolvedValue({ rooms: [{ room_id: 'room' }] })
  await live.deleteChat('room', 'me')
  expect(live.get().hiddenRooms).toEqual(new Set(['room']))
})

test('joining in place of own activities reads the lists again', async () => {
  const arrivals = heldLists()
  const live = createLiveState('me')
  const join = vi.spyOn(joinApi, 'requestJoin')
  join.mockResolvedValueOnce({ ...request('a', 'pending', 'host'), replaced: [] })
  await live.requestJoin('activity of a')
  expect(arrivals).toHaveLength(0)
  join.mockResolvedValueOnce({ ...request('b', 'pending', 'host'), replaced: [{ id: 'mine' }] })
  await live.requestJoin('activity of b', ['mine'])
  expect(arrivals).toHaveLength(1)
  expect(live.get().outgoing.map(({ id }) => id)).toEqual(['b', 'a'])
})

test('who asks to join what is gone makes the screens that still show it read again', async () => {
  const live = createLiveState('me')
  const join = vi.spyOn(joinApi, 'requestJoin')
  for (const code of ['intent_full', 'intent_not_found']) {
    join.mockRejectedValueOnce(new ApiError(409, code))
    await expect(live.requestJoin('gone')).rejects.toThrow()
  }
  expect(live.get().activitiesVersion).toBe(1)
})

const LOST = new ApiError(0, 'network_error')
const HANDLED = new ApiError(409, 'join_request_already_handled')
const UNAVAILABLE = 'requester_unavailable'
test.each([
  ['the yes got there', LOST, 'accept', 'accepted', null],
  ['the yes did not get there', LOST, 'accept', 'pending', 'network_error'],
  ['accepted on another phone', HANDLED, 'accept', 'accepted', null],
  ['declined on another phone', HANDLED, 'accept', 'declined', HANDLED.code],
  ['withdrawn just before the yes', HANDLED, 'accept', 'cancelled', UNAVAILABLE],
  ['withdrawn just before the no', HANDLED, 'decline', 'cancelled', null],
] as const)('an answer without a clear reply, %s', async (_, failure, action, status, code) => {
  const live = createLiveState('me')
  vi.spyOn(chatApi, 'hidden').mockResolvedValue({ rooms: [] })
  vi.spyOn(joinApi, 'list').mockResolvedValue({ incoming: [request('a', status)], outgoing: [] })
  vi.spyOn(joinApi, 'respond').mockRejectedValue(failure)
  live.upsert(request('a'))
  const outcome = await live.respond(request('a'), action).catch(error => error)
  expect(outcome).toMatchObject(code ? { code } : { id: 'a', status })
})

test('who asks again for a place that they left long ago learns whether that got there', async () => {
  const live = createLiveState('me')
  const left = request('left', 'cancelled', 'host')
  const again = { ...left, id: 'again', status: 'pending' } as const
  vi.spyOn(chatApi, 'hidden').mockResolvedValue({ rooms: [] })
  vi.spyOn(joinApi, 'requestJoin').mockRejectedValue(LOST)
  const list = vi.spyOn(joinApi, 'list').mockResolvedValue({ incoming: [], outgoing: [left] })
  await expect(live.requestJoin(left.intent_id)).rejects.toBe(LOST)
  list.mockResolvedValue({ incoming: [], outgoing: [again, left] })
  await expect(live.requestJoin(left.intent_id)).resolves.toEqual(again)

  vi.spyOn(joinApi, 'leave').mockRejectedValue(LOST)
  await expect(live.leave(left.intent_id)).rejects.toBe(LOST) // what they left is the old one
  markRoomUnread(left.intent_id)
  const room = { roomId: left.intent_id, userId: 'me' }
  const row = newRow(room, 'waiting', 'On my way', LATER)
  addUnsent({ row, after: null, triedAt: Date.now() })
  list.mockResolvedValue({ incoming: [], outgoing: [{ ...again, status: 'cancelled' }, left] })
  await live.leave(left.intent_id)
  expect([...unreadRooms(), ...unsentIn(room)]).toEqual([]) // its chat is gone
})

test('whoever signs out while a lost answer is looked up leaves no error behind', async () => {
  setAuthSession({ userId: 'me', token: 't', refreshToken: 'r', expiresAt: Date.now() + 60_000 })
  const live = createLiveState('me')
  vi.spyOn(joinApi, 'respond').mockRejectedValue(new ApiError(0, 'network_error'))
  vi.spyOn(joinApi, 'list').mockImplementation(async () => {
    setAuthSession(null)
    throw new ApiError(0, 'network_error')
  })
  await expect(live.respond(request('a'), 'accept')).rejects.toMatchObject({ isPast: true })
})
