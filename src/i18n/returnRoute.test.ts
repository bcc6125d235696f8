import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../platform/storage'
import {
  consumeReturnRoute,
  loadReturnRoute,
  markReturnHandled,
  rememberReturnRoute,
  returnRoute,
  whenReturnHandled,
} from './returnRoute'

beforeEach(() => localStorage.clear())

test.each([
  ['as old as allowed', { route: '/settings', at: 0 }, '/settings'],
  ['too old', { route: '/settings', at: -1 }, null],
  ['from the future', { route: '/settings', at: 120_001 }, null],
  ['a screen that nobody returns to', { route: '/profile', at: 0 }, null],
  ['a broken record', { route: '/settings', at: '0' }, null],
])('returnRoute: %s', (_, record, expected) => {
  expect(returnRoute(record, 120_000)).toBe(expected)
})

test('a remembered screen is opened once, and the splash waits for it', async () => {
  await rememberReturnRoute('/settings')
  expect(await loadReturnRoute()).toBe(true)
  expect(await storage.keys()).toEqual([])

  const shown = vi.fn()
  const waiting = whenReturnHandled(60_000).then(shown)
  await Promise.resolve()
  expect(shown).not.toHaveBeenCalled()
  expect([consumeReturnRoute(), consumeReturnRoute()]).toEqual(['/settings', null])
  markReturnHandled()
  await waiting
  expect(await loadReturnRoute()).toBe(false)
})
