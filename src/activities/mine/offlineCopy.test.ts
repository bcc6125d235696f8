import { expect, test, vi } from 'vitest'
import { storage } from '../../platform/storage'
import { APP_VERSION } from '../../services/requestHeaders'
import { loadOffline, packOffline, saveOffline, stillCurrent, unpackOffline } from './offlineCopy'

const NOW = Date.parse('2026-05-01T12:00:00Z')
const DAY = 24 * 60 * 60_000
const copyOf = (savedAt: unknown, value?: unknown, version = APP_VERSION) =>
  JSON.stringify({ savedAt, version, value })

test.each([
  ['as old as it may be', copyOf(NOW - 3 * DAY, 1), true],
  ['too old', copyOf(NOW - 3 * DAY - 1, 1), false],
  ['from a clock that was a little ahead', copyOf(NOW + 60_000, 1), true],
  ['from the future', copyOf(NOW + 60_001, 1), false],
  ['of nothing, which is something', copyOf(NOW, null), true],
  ['of another version', copyOf(NOW, 1, '0.0.1'), false],
  ['without a value', copyOf(NOW), false],
  ['without a time', copyOf(undefined, 1), false],
  ['of a time that is none', copyOf('today', 1), false],
  ['broken off', copyOf(NOW, 1).slice(0, -1), false],
  ['not a record', 'null', false],
  ['none', null, false],
])('a copy %s', (_, text, isGood) => {
  expect(unpackOffline(text, NOW) !== null).toBe(isGood)
})

test('a copy that is too long takes the older one with it', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(NOW)
  const frame = packOffline('', NOW)!.length
  const longest = 'x'.repeat(400_000 - frame)
  await saveOffline('me', 'activities', longest)
  expect(await loadOffline('me', 'activities')).toEqual({ savedAt: NOW, value: longest })
  expect(await loadOffline('somebody else', 'activities')).toBeNull()
  await saveOffline('me', 'activities', `${longest}x`)
  expect(await loadOffline('me', 'activities')).toBeNull()
  vi.restoreAllMocks()
})

test('a phone without room keeps what it has, and nobody hears of it', async () => {
  vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
  await saveOffline('me', 'activities', 1)
  vi.spyOn(storage, 'get').mockRejectedValueOnce(new Error('broken'))
  expect(await loadOffline('me', 'activities')).toBeNull()
})

test('what has ended since is left out, but not what has an end that can’t be read', () => {
  const ends = [NOW - 1, NOW, NOW + 1].map(at => ({ expires_at: new Date(at).toISOString() }))
  const unreadable = { expires_at: 'soon' }
  expect(stillCurrent([unreadable, ...ends], NOW)).toEqual([unreadable, ends[2]])
})
