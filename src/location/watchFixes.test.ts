import { expect, test, vi } from 'vitest'
import { watchFixes } from './watchFixes'

const phone = globalThis.__platform
const watches = () =>
  phone.calls
    .filter(({ facility }) => facility === 'location')
    .map(({ op, args: [options] }) => (options ? (options as { intervalMs: number }).intervalMs : op))

test('one watch serves all who listen, as exactly as the keenest of them wants', async () => {
  const often = { accuracy: 'high', timeIntervalMs: 5000, distanceIntervalM: 10 } as const
  const seldom = { accuracy: 'high', timeIntervalMs: 10_000, distanceIntervalM: 15 } as const
  const unasked = { granted: false, canAskAgain: true, answer: true }
  phone.set('location', { permission: unasked })
  const nothing = await watchFixes(often, () => undefined)
  expect([phone.get('location').permission, watches()]).toEqual([unasked, []])

  phone.set('location', { permission: { ...unasked, granted: true } })
  const heard = [vi.fn(), vi.fn(), vi.fn()]
  const [first, second] = await Promise.all([watchFixes(seldom, heard[0]!), watchFixes(often, heard[1]!)])
  const third = await watchFixes(seldom, heard[2]!)
  nothing()
  await vi.waitFor(() => expect(heard.every(({ mock }) => mock.calls.length > 0)).toBe(true))
  first()
  third()
  second()
  await vi.waitFor(() => expect(watches().at(-1)).toBe('stop'))
  expect(watches().filter(entry => entry === 'stop')).toHaveLength(watches().length / 2)
  expect(watches().filter(entry => entry === 5000)).toHaveLength(1)
})
