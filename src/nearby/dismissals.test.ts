import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../platform/storage'
import { setAuthSession } from '../services/tokens'
import { createDismissals } from './dismissals'

const KEY = 'mevra.dismissedIntents.me'
const HOUR_MS = 3_600_000
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS).toISOString()
const stored = () => Object.keys(JSON.parse(localStorage.getItem(KEY) ?? '{}')).sort()

beforeEach(() => {
  localStorage.setItem(
    KEY,
    JSON.stringify({ kept: Date.now() + HOUR_MS, undone: Date.now() + HOUR_MS, over: 1, broken: 'x' }),
  )
})
afterEach(() => vi.restoreAllMocks())

test('what is dismissed or undone before the stored ones are read overwrites none of them', async () => {
  const dismissals = createDismissals('me')
  const loading = dismissals.load()
  dismissals.dismiss({ id: 'early', expires_at: inHours(1) })
  dismissals.undo('undone')
  expect([...dismissals.get().keys()]).toEqual(['early'])
  await loading
  expect([...dismissals.get().keys()].sort()).toEqual(['early', 'kept'])
  expect(stored()).toEqual(['early', 'kept'])
})

test('only the 300 that last longest are remembered, and a day long what has no end', async () => {
  const dismissals = createDismissals('me')
  await dismissals.load()
  dismissals.dismiss({ id: 'endless', expires_at: 'soon' })
  for (let n = 0; n < 299; n += 1) dismissals.dismiss({ id: `n${n}`, expires_at: inHours(2) })
  expect(stored()).toHaveLength(300)
  expect(stored()).toContain('endless')
  expect(stored()).not.toContain('kept')
})

test('nothing is written for an account that has left', async () => {
  let answer: (text: null) => void = () => undefined
  vi.spyOn(storage, 'get').mockReturnValue(new Promise(resolve => (answer = resolve)))
  setAuthSession({ userId: 'me', token: 't', refreshToken: 'r', expiresAt: Date.now() + HOUR_MS })
  const dismissals = createDismissals('me')
  const loading = dismissals.load()
  dismissals.dismiss({ id: 'early', expires_at: inHours(1) })
  setAuthSession(null)
  localStorage.removeItem(KEY)
  answer(null)
  await loading
  expect(localStorage.getItem(KEY)).toBeNull()
})
