import { expect, test } from 'vitest'
import type { JoinRequest } from '../../services/records/joining'
import { currentRequests, findRequest, roomIdFor, roomsOf, upsertRequest } from './joinRequests'

const NOW = Date.parse('2026-05-01T12:00:00Z')

function request(id: string, intent_id: string, more: Partial<JoinRequest> = {}): JoinRequest {
  return {
    id,
    intent_id,
    status: 'accepted',
    owner: { id: 'me', display_name: null, avatar_url: null },
    requester: { id: 'somebody', display_name: null, avatar_url: null },
    expires_at: '2026-05-01T13:00:00Z',
    activity_type: 'coffee',
    max_participants: 4,
    ...more,
  }
}

const LISTS = {
  incoming: [request('in 1', 'both'), request('in 2', 'mine'), request('in 3', 'mine')],
  outgoing: [request('out 1', 'both'), request('out 2', 'theirs', { status: 'pending' })],
}

test('a changed request moves to the front of its own list only', () => {
  const changed = request('in 2', 'mine', { status: 'removed' })
  const lists = upsertRequest(LISTS, changed, 'me')
  expect(lists.incoming).toEqual([changed, LISTS.incoming[0], LISTS.incoming[2]])
  expect(lists.outgoing).toBe(LISTS.outgoing)
  expect(upsertRequest(LISTS, changed, 'another')).toEqual(LISTS)
})

test('requests whose time has passed, or makes no sense, are left out', () => {
  const incoming = ['2026-05-01T12:00:01Z', '2026-05-01T12:00:00Z', 'soon'].map(expires_at =>
    request(expires_at, 'a', { expires_at }),
  )
  expect(currentRequests({ incoming, outgoing: incoming }, NOW)).toEqual({
    incoming: [incoming[0]],
    outgoing: [incoming[0]],
  })
})

test.each([
  ['a request', 'in 3', 'in 3', 'mine'],
  ['an activity with requests both ways: the own one', 'both', 'out 1', 'both'],
  ['an activity of the user', 'mine', 'in 2', 'mine'],
  ['a direct chat', 'dm', undefined, 'dm'],
])('found by the id of %s', (_, id, found, room) => {
  expect(findRequest(LISTS, id)?.id).toBe(found)
  expect(roomIdFor(LISTS, id)).toBe(room)
})

test('accepted requests make rooms, hidden ones none', () => {
  const rooms = (hidden: string[]) =>
    roomsOf(LISTS, new Set(hidden)).map(({ intentId, iAmOwner, requests }) => [
      intentId,
      iAmOwner,
      requests.map(({ id }) => id),
    ])
  expect(rooms([])).toEqual([
    ['both', true, ['in 1', 'out 1']],
    ['mine', true, ['in 2', 'in 3']],
  ])
  expect(rooms(['mine'])).toHaveLength(1)
})
