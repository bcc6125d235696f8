import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../platform/storage'
import { keepText, keptText } from './keptTexts'
import { runResets } from './resets'

const KEY = 'mevra.test'

beforeEach(() => void vi.useFakeTimers())
afterEach(async () => {
  vi.useRealTimers()
  await storage.remove(KEY)
})

test('what is written is on the phone once its user rests, or puts the app away', async () => {
  keepText(KEY, 'Hal')
  keepText(KEY, 'Half')
  expect(await storage.get(KEY)).toBeNull()
  expect(await keptText(KEY)).toBe('Half')
  vi.runAllTimers()
  expect(await storage.get(KEY)).toBe('Half')

  keepText(KEY, 'Half written')
  __platform.set('appState', { state: 'background' })
  expect(await storage.get(KEY)).toBe('Half written')
  __platform.set('appState', { state: 'active' })

  keepText(KEY, 'Half written, and')
  keepText(KEY, null) // sent: it would come back if the app ended now
  expect(await storage.get(KEY)).toBeNull()
  expect(await keptText(KEY)).toBeNull()
  vi.runAllTimers()
  expect(await storage.get(KEY)).toBeNull()
})

test('nothing is kept for an account that has left', async () => {
  keepText(KEY, 'Secret plans')
  runResets()
  vi.runAllTimers()
  expect(await storage.get(KEY)).toBeNull()
})
