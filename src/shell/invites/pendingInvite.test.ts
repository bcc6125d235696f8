import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { redirectSystemPath } from './nativeIntent'
import {
  claimInstallReferrer,
  type Opening,
  onPendingInvite,
  openPendingInvites,
  PENDING_INVITE_TTL_MS,
  peekPendingInvite,
  savePendingInvite,
  takePendingInvite,
} from './pendingInvite'

const CODE = 'ABCDEFGHJKMN'

const NOW = Date.UTC(2025, 5, 1)
const stored = () => JSON.parse(localStorage.getItem('mevra.pendingInvite') ?? 'null')

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: NOW })
})
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  ['for a day', { code: CODE, saved_at: NOW - PENDING_INVITE_TTL_MS + 1 }, CODE],
  ['not longer', { code: CODE, saved_at: NOW - PENDING_INVITE_TTL_MS }, null],
  ['not from the future', { code: CODE, saved_at: NOW + 1 }, null],
  ['not when it is broken', { saved_at: NOW }, null],
])('an invitation of an earlier start waits %s', async (_, record, code) => {
  localStorage.setItem('mevra.pendingInvite', JSON.stringify(record))
  expect(await takePendingInvite()).toBe(code)
  expect(stored()).toBeNull()
  expect(await takePendingInvite()).toBeNull()
})

test('an invitation is there for the next start, until it is taken', async () => {
  savePendingInvite(CODE)
  expect(await peekPendingInvite()).toBe(CODE)
  expect(stored()).toEqual({ code: CODE, saved_at: NOW })
  expect(await takePendingInvite()).toBe(CODE)
  expect(stored()).toBeNull()
})

test('a link that is opened while an older one is read wins', async () => {
  localStorage.setItem('mevra.pendingInvite', JSON.stringify({ code: CODE, saved_at: Date.now() }))
  const taken = takePendingInvite()
  savePendingInvite('222222222222')
  expect(await taken).toBe('222222222222')
})

test('the referrer of the store is read once', async () => {
  const heard = vi.fn()
  const stop = onPendingInvite(heard)
  globalThis.__platform.set('app', { installReferrer: `mevra_code=${CODE}` })
  expect(await claimInstallReferrer()).toBe(CODE)
  expect(await claimInstallReferrer()).toBeNull()
  expect(heard.mock.calls).toEqual([[CODE]])
  stop()
})

const NEWER = '222222222222'

test.each<[string, Opening, string | null, string[], string | null]>([
  ['the server knows it', 'done', null, [CODE], null],
  ['another comes in meanwhile', 'done', NEWER, [CODE, NEWER], null],
  ['the server is away', 'failed', null, [CODE], CODE],
  ['the server is away, and another comes in', 'failed', NEWER, [CODE, NEWER], NEWER],
])('an invitation is opened: %s', async (_, opening, meanwhile, opened, waiting) => {
  localStorage.setItem('mevra.deferredInviteChecked', '1')
  savePendingInvite(CODE)
  const tried: string[] = []
  await openPendingInvites(async code => {
    tried.push(code)
    if (meanwhile && tried.length === 1) savePendingInvite(meanwhile)
    return opening
  })
  expect(tried).toEqual(opened)
  expect(await takePendingInvite()).toBe(waiting)
})

test('whoever takes over is told of an invitation that was not opened', async () => {
  savePendingInvite(CODE)
  const heard = vi.fn()
  let stop = () => {}
  await openPendingInvites(async () => {
    stop = onPendingInvite(heard)
    return 'left'
  })
  expect(heard).toHaveBeenCalledWith(CODE)
  stop()
})

test('an invitation to an open app leaves the user where they are typing, once there is a screen to take it', async () => {
  const path = `https://app.example/a/${CODE}`
  expect(await redirectSystemPath({ path, initial: false })).toBe('/')
  const heard = vi.fn()
  const stop = onPendingInvite(heard)
  expect(await redirectSystemPath({ path, initial: false })).toBeNull()
  expect(heard).toHaveBeenCalledExactlyOnceWith(CODE)
  expect(await redirectSystemPath({ path, initial: true })).toBe('/')
  expect(await redirectSystemPath({ path: '/settings', initial: false })).toBe('/settings')
  stop()
})
