import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { t } from '../../i18n/i18n'
import { api } from '../../services/api'
import { runResets } from '../../services/resets'
import {
  pushesArrive,
  registerForPushNotifications,
  subscribeToTokenChanges,
  syncPushToken,
} from './pushToken'

vi.hoisted(() => {
  process.env.EXPO_PUBLIC_PUSH_PROJECT_ID = 'test-project'
})
vi.mock('../../platform/http', () => ({ send: async () => ({ status: 204, text: '', header: () => null }) }))

const phone = () => globalThis.__platform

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

test('pushes arrive as long as the server knows the phone and the user lets them in', async () => {
  const sync = async (push_enabled: boolean) => {
    const synced = syncPushToken(t)
    await vi.waitFor(() => expect(uploads).toHaveLength(1))
    uploads.pop()!.answer(push_enabled)
    await synced
    return pushesArrive()
  }
  expect(await sync(false)).toBe(false)
  expect(await sync(true)).toBe(true)
  phone().set('notifications', { permission: { granted: false, canAskAgain: false, answer: false } })
  expect(await pushesArrive()).toBe(false) // withdrawn in the phone's settings
  phone().set('notifications', { permission: { granted: true, canAskAgain: true, answer: true } })
  expect(await pushesArrive()).toBe(true)
  runResets()
  expect(await pushesArrive()).toBe(false) // the next user may say no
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
