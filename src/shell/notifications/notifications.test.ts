import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { t } from '../../i18n/i18n'
import { api } from '../../services/api'
import { chatBannerLog } from './banners'
import {
  noticeKey,
  registerForPushNotifications,
  routeForNotification,
  showsInForeground,
  subscribeToNotificationTaps,
  subscribeToTokenChanges,
  syncPushToken,
} from './notifications'

vi.hoisted(() => {
  process.env.EXPO_PUBLIC_PUSH_PROJECT_ID = 'test-project'
})
vi.mock('../../platform/http', () => ({ send: async () => ({ status: 204, text: '', header: () => null }) }))

const ID = '0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11'
const OTHER = '7d0c1f7e-2b1a-4a53-8a7e-5c6b0a9e4f22'
const phone = () => globalThis.__platform

test.each([
  [
    'ids in a fixed order',
    { id: 7, intent_id: 'abc', type: 'intent:updated' },
    'intent:updated|intent_id=abc|id=7',
  ],
  ['without a type', { room_id: 'r1', user_id: null }, 'notice|room_id=r1'],
])('noticeKey: %s', (_, data, key) => {
  expect(noticeKey(data)).toBe(key)
})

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
  ['a free place', { type: 'waitlist:seat_open', intent_id: ID }, null],
  ['something new', { type: 'constructor' }, null],
  ['nothing', null, null],
])('routeForNotification: %s', (_, data, route) => {
  expect(routeForNotification(data)).toEqual(route)
})

test('in the foreground, each piece of news is shown once', () => {
  const shown = (...notices: (object | null)[]) => notices.map(showsInForeground)
  const message = { type: 'chat:message', room_id: ID, message_id: 'm1' }
  chatBannerLog.decide(ID, 'm2', null) // told by the app's own banner
  chatBannerLog.decide(ID, 'm3', ID) // on screen, where the socket brought it
  expect(shown(message, message, { ...message, message_id: 'm2' }, { ...message, message_id: 'm3' })).toEqual(
    [true, false, false, true],
  )
  const request = { type: 'friend:request', user_id: ID }
  expect(shown(request, { ...request, user_id: OTHER })).toEqual([true, false])
  const match = { type: 'wish:matched', intent_id: ID }
  expect(shown(match, match, { ...match, intent_id: OTHER })).toEqual([true, false, true])
  const update = { type: 'intent:updated', intent_id: ID }
  expect(shown(update, update, { ...update, intent_id: OTHER })).toEqual([true, false, true])
  expect(shown({ ...update, local: true }, {}, {}, null)).toEqual([true, true, true, true])
})

const texts = { name: 'n', description: 'd' }
const register = () => registerForPushNotifications({ moderation: texts, social: texts, default: texts })

test('registration says why there is no token', async () => {
  expect(await register()).toEqual({ token: 'test-push-token' })
  expect(phone().get('notifications').permission.granted).toBe(true)
  phone().set('notifications', { permission: { granted: false, canAskAgain: false, answer: true } })
  expect(await register()).toEqual({ token: null, reason: 'permission_denied' })
})

let uploads: { token: string; answer(enabled: boolean): void }[]
beforeEach(() => {
  phone().set('notifications', { permission: { granted: true, canAskAgain: true, answer: true } })
  uploads = []
  vi.spyOn(api, 'registerPushToken').mockImplementation(
    token =>
      new Promise(resolve => {
        uploads.push({ token, answer: push_enabled => resolve({ push_enabled }) })
      }),
  )
})
afterEach(() => vi.restoreAllMocks())

test('those who ask during a run share its answer', async () => {
  const both = Promise.all([syncPushToken(t), syncPushToken(t)])
  await vi.waitFor(() => expect(uploads).toHaveLength(1))
  uploads[0]?.answer(true)
  expect(await both).toEqual([true, true])
  expect(uploads).toHaveLength(1)
})

test.each([
  ['before the upload', 0],
  ['during the upload', 1],
])('somebody who signs in while the last user is leaving gets pushes too: %s', async (_, before) => {
  let left = before === 0
  const first = syncPushToken(t, () => left)
  await vi.waitFor(() => expect(uploads).toHaveLength(before))
  left = true
  const next = syncPushToken(t)
  uploads[0]?.answer(true)
  expect(await first).toBe(false)
  await vi.waitFor(() => expect(uploads).toHaveLength(before + 1))
  uploads[before]?.answer(true)
  expect(await next).toBe(true)
})

test('only a new token counts as a change', () => {
  const changed = vi.fn()
  const stop = subscribeToTokenChanges(changed)
  for (const token of ['a', 'a', 'b', 'b']) phone().emit('notifications', 'token', token)
  expect(changed).toHaveBeenCalledTimes(1)
  stop()
  phone().emit('notifications', 'token', 'c')
  expect(changed).toHaveBeenCalledTimes(1)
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
