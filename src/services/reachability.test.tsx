import { renderToString } from 'react-dom/server'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  noteServerFailure,
  noteServerReached,
  probeNow,
  setProbeBase,
  statusMeansUnreachable,
  useServerUnreachable,
} from './reachability'
import { reply, serve } from './scriptedServer'

vi.mock('../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../platform/log')

const Screen = () => (useServerUnreachable() ? 'no connection' : 'connected')
const shown = () => renderToString(<Screen />)

beforeEach(() => {
  vi.useFakeTimers()
  setProbeBase(() => 'https://api.example.org')
})
afterEach(() => {
  noteServerReached()
  vi.useRealTimers()
})

test('the no-connection screen waits for a failure after three seconds, and goes with the first answer', async () => {
  let isUp = false
  const probes = serve(() => (isUp ? reply(500) : Promise.reject(new Error('down'))))
  noteServerFailure()
  vi.advanceTimersByTime(100)
  noteServerFailure()
  expect(shown()).toBe('connected')
  await vi.advanceTimersByTimeAsync(2_900)
  expect(shown()).toBe('no connection')
  await vi.advanceTimersByTimeAsync(3_000)
  expect(probes).toHaveLength(2)
  expect(probes[0]).toMatchObject({ url: 'https://api.example.org/health', timeoutMs: 4_000 })

  isUp = true
  await vi.advanceTimersByTimeAsync(3_000)
  expect(shown()).toBe('connected')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(probes).toHaveLength(3)
})

test('a clock that was set back holds the no-connection screen up by three seconds at most', async () => {
  serve(() => Promise.reject(new Error('down')))
  noteServerFailure()
  vi.setSystemTime(Date.now() - 3_600_000)
  await vi.advanceTimersByTimeAsync(6_000)
  expect(shown()).toBe('no connection')
})

test('a call that gets through ends the probing', async () => {
  const probes = serve(() => reply(200))
  noteServerFailure()
  noteServerReached()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(probes).toHaveLength(0)
})

test.each([
  ['answers', 200, true],
  ['is away', 504, false],
])('whoever asks while a probe is under way gets its answer: the server %s', async (_, status, expected) => {
  const probes = serve(() => reply(status))
  expect(await Promise.all([probeNow(), probeNow()])).toEqual([expected, expected])
  expect(probes).toHaveLength(1)
})

test.each([
  [502, undefined, true],
  [504, 'x', true],
  [503, 'service_unavailable', true],
  [503, 'service_busy', false],
  [500, undefined, false],
  [404, undefined, false],
])('status %i with %s means that nobody answered: %s', (status, error, expected) => {
  expect(statusMeansUnreachable(status, error)).toBe(expected)
})
