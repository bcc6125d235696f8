import { expect, test, vi } from 'vitest'
import { routeForNotification, subscribeToNotificationTaps } from './taps'

const ID = '0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11'
const phone = () => globalThis.__platform

test.each([
  ['a chat', { type: 'chat:message', room_id: ID }, { pathname: '/chat/[id]', params: { id: ID } }],
  ['a chat whose id is too short', { type: 'chat:message', room_id: ID.slice(1) }, null],
  [
    'an id that leads elsewhere',
    { type: 'wish:matched', intent_id: '../../settings/lab?'.padEnd(36, 'a') },
    null,
  ],
  ['a wish', { type: 'wish:matched', intent_id: ID }, { pathname: '/activity/[id]', params: { id: ID } }],
  ['approved', { type: 'intent_moderated', status: 'approved', intent_id: ID }, '/'],
  [
    'rejected',
    { type: 'intent_moderated', status: 'rejected', intent_id: ID },
    { pathname: '/review-request/[id]', params: { id: ID } },
  ],
  [
    'a free place',
    { type: 'waitlist:seat_open', intent_id: ID },
    { pathname: '/activity/[id]', params: { id: ID } },
  ],
  [
    'somebody who asks to join, where the request is',
    { type: 'join_request:new', intent_id: ID },
    '/activities',
  ],
  ['something new', { type: 'constructor' }, null],
  ['nothing', null, null],
])('routeForNotification: %s', (_, data, route) => {
  expect(routeForNotification(data)).toEqual(route)
})

test('a tap leads to its screen once, also when it started the app, and never the next user', async () => {
  const tap = { id: 'n1', data: { type: 'chat:message', room_id: ID } }
  const routes: unknown[] = []
  phone().set('notifications', { launchTap: tap })
  const stop = subscribeToNotificationTaps(route => routes.push(route))
  phone().emit('notifications', 'tap', tap)
  await vi.waitFor(() => expect(phone().get('notifications').launchTap).toBeNull())
  expect(routes).toHaveLength(1)

  const later = { id: 'n2', data: { type: 'friend:request' } }
  phone().set('notifications', { launchTap: later }) // the system remembers every tap
  phone().emit('notifications', 'tap', later)
  stop()
  subscribeToNotificationTaps(route => routes.push(route))()
  await vi.waitFor(() => expect(phone().get('notifications').launchTap).toBeNull())
  expect(routes).toEqual([{ pathname: '/chat/[id]', params: { id: ID } }, '/friends'])
})
