import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { markRoomUnread, unreadRooms } from '../chat/unread/unreadChats'
import { initI18n } from '../i18n/i18n'
import { activitiesApi, chatsApi } from '../services/api'
import type { JoinRequest } from '../services/records/joining'
import type { MyActivities } from '../services/records/myActivities'
import { type AppBanner, subscribeInAppBanners } from './notifications/banners'
import { pushesArrive } from './notifications/pushToken'
import { createLiveState, type LiveState } from './realtime/liveState'
import { eventHandlers } from './realtimeEvents'

vi.mock('expo-router', () => ({ router: {} }))
vi.mock('./notifications/pushToken')

const A = '0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11'
const B = '7d0c1f7e-2b1a-4a53-8a7e-5c6b0a9e4f22'
const HALF_MINUTE = 30_001

let live: LiveState
let on: ReturnType<typeof eventHandlers>
const banners: AppBanner[] = []
const told = () => banners.splice(0).map(({ title, body, href }) => [title, body, href])

beforeAll(async () => {
  await initI18n()
  subscribeInAppBanners(banner => banners.push(banner))
})
beforeEach(() => {
  vi.useFakeTimers({ now: Date.now() + HALF_MINUTE }) // what an earlier test has told counts no more
  live = createLiveState('me')
  on = eventHandlers(live, 'me')
})

const person = (id: string) => ({ id, display_name: null, avatar_url: null })
const request = (id: string, more: Partial<JoinRequest> = {}): JoinRequest => ({
  id,
  intent_id: A,
  status: 'pending',
  owner: person('me'),
  requester: person('guest'),
  expires_at: new Date(Date.now() + 3_600_000).toISOString(),
  activity_type: 'coffee',
  max_participants: 4,
  ...more,
})

test('only somebody who asks this user to join makes a banner', () => {
  on['join_request:new'](request('mine', { owner: person('host'), requester: person('me') }))
  on['join_request:new'](request('answered', { status: 'accepted' }))
  expect(told()).toEqual([])
  on['join_request:new'](request('new'))
  expect(told()).toEqual([['Join request · Coffee', 'Someone wants to join', '/activities']])
  expect(live.get().incoming.map(({ id }) => id)).toEqual(['new', 'answered'])
  expect(live.get().outgoing.map(({ id }) => id)).toEqual(['mine'])
})

test('a yes and a new time are told by a banner only where no push can tell them', async () => {
  vi.spyOn(live, 'reload').mockResolvedValue()
  const joined = [{ id: A, activity_type: 'custom', custom_title: 'Chess' }]
  const mine = { created: [], joined, limits: { per_day: {} } } as unknown as MyActivities
  vi.spyOn(activitiesApi, 'mine').mockResolvedValue(mine)
  const own = { owner: person('host'), requester: person('me') }
  const news = async (gets: 'pushes' | 'none') => {
    vi.mocked(pushesArrive).mockResolvedValue(gets === 'pushes')
    on['join_request:updated'](request('r', { ...own, status: 'pending' }))
    on['join_request:updated'](request('r', { ...own, status: 'accepted' }))
    on['join_request:updated'](request('r', { ...own, status: 'accepted' })) // it is told to both sides
    on['join_request:updated'](request('r2', { status: 'accepted' })) // the host's own yes
    on['intent:updated']({ intent_id: A })
    on['intent:updated']({ intent_id: B }) // left meanwhile
    await vi.advanceTimersByTimeAsync(0)
    return told()
  }
  expect(await news('pushes')).toEqual([])
  expect(await news('none')).toEqual([
    ['Chess', 'Time or place changed · Now', '/activities'],
    ['Chess', "You're in ✓", { pathname: '/chat/[id]', params: { id: A } }],
  ])
})

test('friends count each time, and are told of once in half a minute', () => {
  const from = { id: A, display_name: 'Noa' }
  on['friend:request']({ from })
  on['friend:request']({ from: { id: B, display_name: 'Maya' } })
  on['friend:accepted']({ friend: from })
  expect(live.get().friendsVersion).toBe(3)
  expect(told()).toEqual([
    ['Friend request', 'Noa wants to add you as a friend', '/friends'],
    ["You're friends now", 'Noa accepted your friend request', '/friends'],
  ])
})

test('a chat that the user can no longer open is not unread', async () => {
  vi.spyOn(live, 'reload').mockResolvedValue()
  for (const room of ['ended', 'removed from', 'given up', 'handed over', 'still in']) markRoomUnread(room)
  on.chat_session_closed({ room_id: 'ended' })
  on['group:member_kicked']({ room_id: 'removed from', user_id: 'me' })
  on['group:member_kicked']({ room_id: 'still in', user_id: 'guest' })
  const mine = { owner: person('host'), requester: person('me') }
  on['join_request:updated'](request('r', { ...mine, intent_id: 'given up', status: 'cancelled' }))
  on['join_request:updated'](request('r2', { intent_id: 'still in', status: 'cancelled' }))
  expect([...unreadRooms()]).toEqual(['handed over', 'still in'])

  vi.spyOn(chatsApi, 'unread').mockResolvedValue({ room_ids: ['still in'] })
  on['intent:host_changed']()
  await vi.advanceTimersByTimeAsync(0)
  expect([...unreadRooms()]).toEqual(['still in'])
})

test('a free place is told of once for each activity, and leads there if it has an address', () => {
  const seat = { custom_title: null, activity_type: 'coffee' as const }
  for (const intent_id of [A, B, A]) on['waitlist:seat_open']({ ...seat, intent_id })
  on['waitlist:seat_open']({ ...seat, custom_title: 'Latte art', intent_id: '../settings/lab' })
  expect(told()).toEqual([
    ['A spot opened up', 'A spot opened in Coffee. Tap to ask to join.', `/activity/${A}`],
    ['A spot opened up', 'A spot opened in Coffee. Tap to ask to join.', `/activity/${B}`],
    ['A spot opened up', 'A spot opened in Latte art. Tap to ask to join.', '/'],
  ])
})

test('a notice leads where its data says, else where its kind does, else home', () => {
  const notice = { title: 'News', body: '' }
  on['app:notice']({ ...notice, key: 'a', type: 'x', data: { type: 'chat:message', room_id: A } })
  on['app:notice']({ ...notice, key: 'a', type: 'x' })
  on['app:notice']({ ...notice, key: 'b', type: 'policy:warning' })
  on['app:notice']({ ...notice, key: 'c', type: 'something new' })
  expect(told().map(([, , href]) => href)).toEqual([`/chat/${A}`, '/legal/terms', '/'])
})
