import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../../platform/storage'
import { api } from '../../services/api'
import { ApiError } from '../../services/client'
import type { CreatedIntent, IntentState } from '../../services/records/activities'
import { type ActiveIntent, createOwnActivity, loadActiveIntent, saveActiveIntent } from './ownActivity'

const NOON = Date.parse('2026-05-01T12:00:00Z')
const at = (minutes: number) => new Date(NOON + minutes * 60_000).toISOString()

const record = (id: string, minutes = 60): ActiveIntent => ({
  id,
  activity_type: 'coffee',
  description: null,
  expires_at: at(minutes),
  lat: 32,
  lng: 34,
  status: 'approved',
})
const published = (id: string): CreatedIntent => ({
  ...record(id),
  lat: 32,
  lng: 34,
  custom_title: null,
  starts_at: null,
  max_participants: 2,
  visibility: 'public',
  moderation: { status: 'pending_review' },
})
const known = (minutes: number): IntentState => ({
  moderation: { status: 'approved' },
  expires_at: at(minutes),
  lat: 32,
  lng: 34,
})
const missing = new ApiError(404, 'intent_not_found')
const offline = new ApiError(0, 'network_error')

let own: ReturnType<typeof createOwnActivity>
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  own = createOwnActivity('me')
})
afterEach(async () => {
  stop()
  vi.useRealTimers()
  await storage.remove('mevra.activeIntent.me')
})

test.each([
  ['the server has it, and it ends later', () => Promise.resolve(known(90)), record('a', 90)],
  ['the server can’t be reached', () => Promise.reject(offline), record('a')],
  ['it is gone', () => Promise.reject(missing), null],
])('after a restart: %s', async (_, answer, expected) => {
  await saveActiveIntent('me', record('a'))
  vi.spyOn(api, 'getIntent').mockImplementation(answer)
  stop = own.start()
  await own.refresh()
  expect(own.get()).toEqual(expected)
  expect(await loadActiveIntent('me')).toEqual(expected)
})

test('one that has ended is neither shown nor kept, and the server is not asked', async () => {
  const ask = vi.spyOn(api, 'getIntent').mockReset()
  await saveActiveIntent('me', record('a', -1))
  stop = own.start()
  await own.refresh()
  expect(await storage.get('mevra.activeIntent.me')).toBeNull()

  await own.setFromCreated(published('b'))
  await vi.advanceTimersByTimeAsync(59 * 60_000)
  expect(own.get()?.status).toBe('pending_review')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(own.get()).toBeNull()
  expect(ask).not.toHaveBeenCalled()
})

/** The server's next answer, which arrives when the test says so. */
function heldAnswer(): (state: IntentState) => void {
  let arrive: (state: IntentState) => void
  const answer = new Promise<IntentState>(resolve => {
    arrive = resolve
  })
  vi.spyOn(api, 'getIntent').mockReturnValueOnce(answer)
  return state => arrive(state)
}

test('an answer about an activity that was cancelled meanwhile doesn’t bring it back', async () => {
  stop = own.start()
  await own.refresh()
  await own.setFromCreated(published('a'))
  const arrive = heldAnswer()
  vi.spyOn(api, 'deleteIntent').mockRejectedValueOnce(offline).mockRejectedValueOnce(missing)
  const refreshed = own.refresh()
  await expect(own.cancel()).rejects.toBe(offline)
  expect(own.get()).not.toBeNull()
  await own.cancel()
  arrive(known(60))
  await refreshed
  expect(own.get()).toBeNull()
  expect(await loadActiveIntent('me')).toBeNull()
})

test('those who ask together share one question, and whoever asks later gets a newer answer', async () => {
  stop = own.start()
  await own.refresh()
  await own.setFromCreated(published('a'))
  const ask = vi.spyOn(api, 'getIntent').mockReset().mockResolvedValue(known(60))
  await Promise.all([own.refresh(), own.refresh()])
  expect(ask).toHaveBeenCalledTimes(1)

  const arrive = heldAnswer()
  void own.refresh()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  ask.mockRejectedValue(missing) // cancelled while the answer is on its way
  const refreshed = own.refresh()
  arrive(known(60))
  await refreshed
  expect(own.get()).toBeNull()
})

test('nothing is kept for a user who has left', async () => {
  own.start()()
  await own.setFromCreated(published('a'))
  expect(await loadActiveIntent('me')).toBeNull()
})
