import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { HttpFailure } from '../platform/http'
import { reply, serve } from './scriptedServer'
import {
  accessToken,
  ensureFreshToken,
  hasRefreshToken,
  recoverSession,
  refreshSession,
  setAuthSession,
  setTokensRefreshedHandler,
  setUnauthorizedHandler,
  shouldRefresh,
} from './tokens'

vi.mock('../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../platform/log')

const signOut = vi.fn(() => setAuthSession(null))
const store = vi.fn(async () => undefined)

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.clearAllMocks()
  setUnauthorizedHandler(signOut)
  setTokensRefreshedHandler(store)
  setAuthSession({ userId: 'noa', token: 'old', refreshToken: 'old-refresh', expiresAt: Date.now() })
})
afterEach(() => vi.useRealTimers())

test.each([
  ['two minutes left', 120_000, true],
  ['a little more', 120_001, false],
  ['expired', -1, true],
  ['no time known', Number.NaN, false],
])('shouldRefresh: %s', (_, leftMs, expected) => {
  expect(shouldRefresh(1_000_000 + leftMs, 1_000_000)).toBe(expected)
})

test.each([
  ['no reply', () => Promise.reject(new HttpFailure('timeout', 'timeout')), 15],
  ['a pause shorter than ours', () => reply(503, { retry_after: 2 }), 15],
  ['a pause', () => reply(503, { retry_after: 60 }), 60],
  ['a pause without end', () => reply(429, { retry_after: 900 }), 300],
  ['a success without a token', () => reply(200, { expires_in: 3600 }), 15],
  ['a token that has expired already', () => reply(200, { token: 'new', expires_in: 0 }), 15],
])('a refresh that got %s keeps the session and is tried again later', async (_, answer, pauseS) => {
  const requests = serve(answer)
  expect(await refreshSession()).toBe('retry_later')
  vi.advanceTimersByTime(pauseS * 1000 - 1)
  expect(await refreshSession()).toBe('retry_later')
  expect(requests).toHaveLength(1)
  vi.advanceTimersByTime(1)
  await refreshSession()
  expect(requests).toHaveLength(2)
  expect(accessToken()).toBe('old')
  expect(signOut).not.toHaveBeenCalled()
})

test.each([
  [
    'whose reply was lost is tried again at once',
    () => Promise.reject(new HttpFailure('network', '')),
    'retry',
  ],
  ['that the server had no time for is not', () => reply(503), 'keep'],
])('the old token is refused after a refresh: one %s', async (_, answer, expected) => {
  serve(answer)
  await refreshSession()
  serve(() => reply(200, { token: 'new', expires_in: 3600 }))
  expect(await recoverSession('old')).toBe(expected)
})

test('a clock that was set back after a failed refresh keeps nobody from the next one', async () => {
  const requests = serve(() => reply(503))
  await refreshSession()
  vi.setSystemTime(Date.now() - 3_600_000)
  await refreshSession()
  expect(requests).toHaveLength(2)
})

test('a renewed session is stored, and one without a refresh token is not renewed again', async () => {
  const requests = serve(() => reply(200, { token: 'new', expires_in: 60 }))
  await ensureFreshToken()
  expect(accessToken()).toBe('new')
  expect(hasRefreshToken()).toBe(false)
  const stored = { token: 'new', refreshToken: null, expiresAt: Date.now() + 60_000 }
  expect(store).toHaveBeenCalledExactlyOnceWith(stored)
  await ensureFreshToken()
  expect(requests).toHaveLength(1)
  expect(requests[0]!.headers).not.toHaveProperty('Authorization')
})

test('a session that could not be stored is used all the same', async () => {
  serve(() => reply(200, { token: 'new', expires_in: 3600 }))
  store.mockRejectedValueOnce(new Error('full'))
  expect(await refreshSession()).toBe('refreshed')
  expect(accessToken()).toBe('new')
})
