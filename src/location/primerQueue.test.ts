import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../platform/storage'

const ASKABLE = { granted: false, canAskAgain: true }

async function fresh() {
  vi.resetModules() // as after a restart of the app
  return import('./primerQueue')
}

beforeEach(() => localStorage.clear())

test('one explainer at a time, and one answer for all who ask the same', async () => {
  const { answerPrimer, askWithPrimer, subscribePrimer } = await fresh()
  expect(await askWithPrimer('location')).toBe(true) // nobody there to explain
  const shown: unknown[] = []
  const stop = subscribePrimer(kind => shown.push(kind))
  const answers = Promise.all([
    askWithPrimer('location'),
    askWithPrimer('notifications'),
    askWithPrimer('location'),
  ])
  answerPrimer(false)
  answerPrimer(true)
  answerPrimer(true)
  expect(await answers).toEqual([false, true, false])
  expect(shown).toEqual([null, 'location', 'notifications', null])
  stop()
})

test('"Not now" on the location holds for a day, over a restart; a yes snoozes nothing', async () => {
  const first = await fresh()
  first.subscribePrimer(kind => kind && queueMicrotask(() => first.answerPrimer(false)))
  expect(await first.shouldRequestAfterPrimer('location', ASKABLE)).toBe(false)
  await vi.waitFor(async () => expect(await storage.get('mevra.permissionPrimer')).toContain('location'))

  const later = await fresh()
  const hour = 60 * 60 * 1000
  later.subscribePrimer(kind => kind && queueMicrotask(() => later.answerPrimer(true)))
  expect(await later.shouldRequestAfterPrimer('location', ASKABLE, Date.now() + 23 * hour)).toBe(false)
  expect(await later.shouldRequestAfterPrimer('location', ASKABLE, Date.now() + 25 * hour)).toBe(true)
  expect(await later.shouldRequestAfterPrimer('location', ASKABLE, Date.now() + 25 * hour)).toBe(true)
})

test('the question about notifications is never asked twice', async () => {
  const { answerPrimer, primerDecision, shouldRequestAfterPrimer, snoozedUntil, subscribePrimer } =
    await fresh()
  subscribePrimer(kind => kind && queueMicrotask(() => answerPrimer(true)))
  expect(await shouldRequestAfterPrimer('notifications', ASKABLE)).toBe(true)
  const until = await snoozedUntil('notifications')
  expect(primerDecision({ ...ASKABLE, snoozedUntil: until, now: Date.now() + 1e12 })).toBe('snoozed')
})

test.each([['[1'], ['null'], ['{"location":"soon"}']])(
  'a stored record like %s counts as none',
  async text => {
    await storage.set('mevra.permissionPrimer', text)
    expect(await (await fresh()).snoozedUntil('location')).toBeNull()
  },
)
