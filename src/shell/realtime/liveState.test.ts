import { expect, test, vi } from 'vitest'
import { chatApi, joinApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { JoinRequest } from '../../services/records/joining'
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
