import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watchFixes } from './watchFixes'

const phone = globalThis.__platform
const watches = () =>
  phone.calls
    .filter(({ facility }) => facility === 'location')
    .map(({ op, args: [options] }) => (options ? (options as { intervalMs: number }).intervalMs : op))

const settle = () => vi.advanceTimersByTimeAsync(1)

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('one watch serves all who listen, as exactly as the keenest wants, once it is allowed', async () => {
  const often = { accuracy: 'high', timeIntervalMs: 5000, distanceIntervalM: 10 } as const
  const seldom = { accuracy: 'high', timeIntervalMs: 10_000, distanceIntervalM: 15 } as const
  const unasked = { granted: false, canAskAgain: true, answer: true }
  phone.set('location', { permission: unasked })
  const heard = [vi.fn(), vi.fn(), vi.fn()]
  const [first, second, third] = [
    watchFixes(seldom, heard[0]!),
    watchFixes(often, heard[1]!),
    watchFixes(seldom, heard[2]!),
  ]
  await settle()
  expect([phone.get('location').permission, watches()]).toEqual([unasked, []])

  phone.set('appState', { state: 'background' })
  phone.set('location', { permission: { ...unasked, granted: true } }) // in the system's settings
  phone.set('appState', { state: 'active' })
  await settle()
  expect(heard.map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1])
  first()
  third()
  second()
  await settle()
  expect(watches().at(-1)).toBe('stop')
  expect(watches().filter(entry => entry === 'stop')).toHaveLength(watches().length / 2)
  expect(watches().filter(entry => entry === 5000)).toHaveLength(1)
})
