import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ErrorHandler } from '../platform/log'
import { wrapErrorHandler } from '../platform/log'
import type { CrashReporter, NativeCrash } from '../platform/ownModules'
import { loadCrashReporter } from '../platform/ownModules'
import { storage } from '../platform/storage'
import {
  installCrashLogging,
  nativeCrashesToSend,
  pendingCrash,
  readPendingCrash,
  screenOf,
  sendNativeCrashes,
  sendPendingCrash,
} from './crashReports'

vi.mock('../platform/log')
vi.mock('../platform/ownModules')

const KEY = 'mevra.pendingCrash'
const DAY_MS = 86_400_000

beforeEach(() => storage.remove(KEY))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test.each([
  ['/chat/5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f', '/chat/:id'],
  ['/activity/12345', '/activity/:n'],
  ['/a/12', '/a/12'],
  [null, null],
])('screenOf %s', (path, expected) => {
  expect(screenOf(path)).toBe(expected)
})

test('a crash is recorded without secrets, cut only after they are gone', () => {
  const error = new Error(`${'x '.repeat(990)}password=correct-horse-1 and so on`)
  error.stack = `at open (https://me:mine@example.org/${'y'.repeat(20_000)})`
  const record = pendingCrash(error, '/chat/:id')
  expect(record.message).toHaveLength(2_000)
  expect(record.message).not.toContain('correct')
  expect(record.stack).not.toContain('mine')
})

test.each([
  ['a thrown text', 'no way', { name: null, message: 'no way', stack: null }],
  ['nothing at all', undefined, { name: null, message: 'unknown error', stack: null }],
  [
    'an empty message',
    Object.assign(new TypeError(''), { stack: '' }),
    { name: 'TypeError', message: 'TypeError' },
  ],
  ['a thing without a text', Object.create(null), { message: 'unknown error' }],
])('pendingCrash: %s', (_, thrown, expected) => {
  expect(pendingCrash(thrown, 'בית')).toMatchObject({ ...expected, screen: null })
})

test.each([
  ['of today', 0, true],
  ['8 days old', -8 * DAY_MS, false],
  ['of a clock that was 2 minutes ahead', 120_000, false],
])('readPendingCrash: %s', (_, offsetMs, isSent) => {
  const text = JSON.stringify({ message: 'x', at: new Date(Date.now() + offsetMs).toISOString() })
  expect(readPendingCrash(text) !== null).toBe(isSent)
})

test('a crash report that could not be sent is offered again, a sent one is gone', async () => {
  await storage.set(KEY, JSON.stringify(pendingCrash(new Error('x'), null)))
  const send = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(undefined)
  await sendPendingCrash(send)
  await sendPendingCrash(send)
  await sendPendingCrash(send)
  expect(send).toHaveBeenCalledTimes(2)
})

const nativeCrash = (minutesAgo: number, more: Partial<NativeCrash> = {}): NativeCrash => ({
  kind: 'java',
  at: Date.now() - minutesAgo * 60_000,
  ...more,
})

test('the newest five native crashes go out, oldest first, and all are done with', async () => {
  const entries = [3, 7, 1, 6, 2, 5, 4].map(minutes => nativeCrash(minutes, { message: String(minutes) }))
  const acknowledge = vi.fn()
  const reporter: CrashReporter = { install: vi.fn(), pendingCrashes: async () => entries, acknowledge }
  vi.mocked(loadCrashReporter).mockReturnValue(reporter)
  const sent: string[] = []
  await sendNativeCrashes(async record => sent.push(record.message))
  expect(sent).toEqual(['5', '4', '3', '2', '1'])
  expect(acknowledge).toHaveBeenCalledExactlyOnceWith(entries[2]!.at)

  acknowledge.mockClear()
  await sendNativeCrashes(() => Promise.reject(new Error('offline')))
  expect(acknowledge).not.toHaveBeenCalled()
})

test('a native stack keeps its paths and loses its secrets; unknown and old crashes stay out', () => {
  const path = '/data/app/~~aB3dE5gH7jK9mN1pQ2rS4tU6vW8xY0zA==/base.apk'
  const records = nativeCrashesToSend([
    nativeCrash(1, { kind: 'ios', stack: `${path} password=sesame1` }),
    nativeCrash(0, { message: 'no page at https://me:mine@example.org/' }),
    nativeCrash(1, { kind: 'toString' }),
    nativeCrash(8 * 24 * 60),
  ])
  expect(records).toHaveLength(2)
  expect(records[1]?.message).toBe('no page at [REDACTED_SECRET]')
  expect(records[0]).toMatchObject({
    name: 'NativeCrash',
    message: 'native crash',
    stack: `${path} [REDACTED_SECRET]`,
  })
})

test('a fatal error is stored before the process may end, but never holds it up for long', async () => {
  const previous = vi.fn()
  installCrashLogging()
  const handler: ErrorHandler = vi.mocked(wrapErrorHandler).mock.lastCall![0](previous)

  handler(new Error('harmless'), false)
  expect(previous).toHaveBeenCalledOnce()

  handler(new Error('the end'), true)
  expect(previous).toHaveBeenCalledOnce()
  await vi.waitFor(() => expect(previous).toHaveBeenCalledTimes(2))
  expect(readPendingCrash(await storage.get(KEY))?.message).toBe('the end')

  vi.useFakeTimers()
  vi.spyOn(storage, 'set').mockReturnValue(new Promise(() => undefined))
  handler(new Error('with a stuck storage'), true)
  await vi.advanceTimersByTimeAsync(399)
  expect(previous).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(previous).toHaveBeenCalledTimes(3)
})
