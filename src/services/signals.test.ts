import { beforeEach, expect, test, vi } from 'vitest'
import type { KeyValueStore } from '../platform/storage'

let signals: typeof import('./signals')
let runResets: () => void

beforeEach(async () => {
  vi.resetModules()
  signals = await import('./signals')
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
  signals.onSupportRequested(open)
  const storage = storageWith(now - 23 * HOUR_MS)
  await signals.loadSupportPrompt(storage)
  expect(signals.requestSupport(now)).toBe(false)
  expect(signals.requestSupport(now + HOUR_MS)).toBe(true)
  expect(signals.requestSupport(now + 2 * HOUR_MS)).toBe(false)
  expect(open).toHaveBeenCalledOnce()
  expect(storage.set).toHaveBeenCalledExactlyOnceWith('mevra.wellbeingShownAt', String(now + HOUR_MS))
})

test('a request for support that finds no sheet opens the next one, and the day begins then', async () => {
  signals.requestSupport()
  const open = vi.fn()
  signals.onSupportRequested(open)
  const storage = storageWith(null)
  await signals.loadSupportPrompt(storage)
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce())
  expect(storage.set).toHaveBeenCalledOnce()
  expect(signals.requestSupport()).toBe(false)
})

test('a waiting request for support respects the day that an earlier run began', async () => {
  signals.requestSupport()
  const open = vi.fn()
  signals.onSupportRequested(open)
  await signals.loadSupportPrompt(storageWith(Date.now() - HOUR_MS))
  await new Promise(resolve => setTimeout(resolve))
  expect(open).not.toHaveBeenCalled()
})

test('a sign-out drops a waiting request for support', async () => {
  signals.requestSupport()
  runResets()
  const open = vi.fn()
  signals.onSupportRequested(open)
  await new Promise(resolve => setTimeout(resolve))
  expect(open).not.toHaveBeenCalled()
  expect(signals.requestSupport()).toBe(true)
})

test.each([
  ['by code', 403, { code: 'TOS_UPDATE_REQUIRED' }, true],
  ['by error', 403, { error: 'tos_update_required' }, true],
  ['another status', 401, { code: 'TOS_UPDATE_REQUIRED' }, false],
  ['no body', 403, null, false],
])('isTosUpdateRequired: %s', (_, status, body, expected) => {
  expect(signals.isTosUpdateRequired(status, body)).toBe(expected)
})

test.each([
  ['a country', 451, { error: 'REGION_NOT_SUPPORTED', country: 'FR' }, { country: 'FR' }],
  ['no real country', 451, { error: 'REGION_NOT_SUPPORTED', country: 'XX' }, { country: null }],
  ['small letters', 451, { error: 'REGION_NOT_SUPPORTED', country: 'fr' }, { country: null }],
  ['another error', 451, { error: 'blocked', country: 'FR' }, null],
])('regionBlockFrom: %s', (_, status, body, expected) => {
  expect(signals.regionBlockFrom(status, body)).toEqual(expected)
})

test.each([
  ['a version', { error: 'app_update_required', min_supported: '2.0.0' }, '2.0.0'],
  ['no version', { error: 'app_update_required' }, ''],
  ['a version too long to be one', { error: 'app_update_required', min_supported: '1'.repeat(33) }, ''],
  ['another error', { error: 'upgrade' }, null],
])('updateRequiredFrom: %s', (_, body, expected) => {
  expect(signals.updateRequiredFrom(426, body)).toBe(expected)
})

test('terms to come are announced once, and only with a date', () => {
  const status = { accepted: true, upcoming: { version: '1.6.0', effective_at: '2026-05-01T00:00:00.000Z' } }
  const announced = { version: '1.6.0', effectiveAt: new Date('2026-05-01') }
  expect(signals.upcomingToAnnounce(status, [])).toEqual(announced)
  expect(signals.upcomingToAnnounce(status, ['1.6.0'])).toBeNull()
  const dateless = { accepted: true, upcoming: { version: '1.6.0', effective_at: 'soon' } }
  expect(signals.upcomingToAnnounce(dateless, [])).toBeNull()
})
