import { beforeEach, expect, test, vi } from 'vitest'
import type { KeyValueStore } from '../platform/storage'

let wellbeing: typeof import('./wellbeing')
let runResets: () => void

beforeEach(async () => {
  vi.resetModules()
  wellbeing = await import('./wellbeing')
  runResets = (await import('./resets')).runResets
})

const HOUR_MS = 3_600_000

/** A phone that last showed the support sheet at that time. */
function storageWith(shownAt: number | null) {
  const set = vi.fn(async () => undefined)
  const get = async () => (shownAt === null ? null : String(shownAt))
  return { get, set } as unknown as KeyValueStore & { set: typeof set }
}

test('the support sheet opens at most once a day, counted over restarts of the app', async () => {
  const now = Date.now()
  const open = vi.fn()
  wellbeing.onSupportRequested(open)
  const storage = storageWith(now - 23 * HOUR_MS)
  await wellbeing.loadSupportPrompt(storage)
  expect(wellbeing.requestSupport(now)).toBe(false)
  expect(wellbeing.requestSupport(now + HOUR_MS)).toBe(true)
  expect(wellbeing.requestSupport(now + 2 * HOUR_MS)).toBe(false)
  expect(open).toHaveBeenCalledOnce()
  expect(storage.set).toHaveBeenCalledExactlyOnceWith('mevra.wellbeingShownAt', String(now + HOUR_MS))
})

test('a request for support that finds no sheet opens the next one, and the day begins then', async () => {
  wellbeing.requestSupport()
  const open = vi.fn()
  wellbeing.onSupportRequested(open)
  const storage = storageWith(null)
  await wellbeing.loadSupportPrompt(storage)
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce())
  expect(storage.set).toHaveBeenCalledOnce()
  expect(wellbeing.requestSupport()).toBe(false)
})

test('a waiting request for support respects the day that an earlier run began', async () => {
  wellbeing.requestSupport()
  const open = vi.fn()
  wellbeing.onSupportRequested(open)
  await wellbeing.loadSupportPrompt(storageWith(Date.now() - HOUR_MS))
  await new Promise(resolve => setTimeout(resolve))
  expect(open).not.toHaveBeenCalled()
})

test('a sign-out drops a waiting request for support', async () => {
  wellbeing.requestSupport()
  runResets()
  const open = vi.fn()
  wellbeing.onSupportRequested(open)
  await new Promise(resolve => setTimeout(resolve))
  expect(open).not.toHaveBeenCalled()
  expect(wellbeing.requestSupport()).toBe(true)
})
