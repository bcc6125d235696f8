import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { handshakeApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { HandshakeSession } from '../../services/records/friends'
import { tellComeback } from '../../ui/comeback'
import { createGroupBump } from './groupBump'

vi.hoisted(() => {
  const permission = { granted: true, canAskAgain: true, answer: true }
  globalThis.__platformPreset = { location: { permission } }
})

const GROUP: HandshakeSession = {
  session_id: 'a',
  members: [],
  needs_pin: false,
  pin: '',
  color: '',
  my_state: 'found',
}
const CONFIRMED: HandshakeSession = { ...GROUP, my_state: 'confirmed' }

function held<T>() {
  let arrive: (value: T) => void = () => undefined
  const reply = new Promise<T>(resolve => {
    arrive = resolve
  })
  return { reply, arrive }
}
const settle = () => vi.advanceTimersByTimeAsync(1000)

let group: ReturnType<typeof createGroupBump>
let close: () => void
const bump = vi.spyOn(handshakeApi, 'bump')
beforeEach(async () => {
  vi.useFakeTimers()
  bump.mockReset().mockResolvedValue({ matched: GROUP })
  vi.spyOn(handshakeApi, 'get').mockResolvedValue(CONFIRMED)
  vi.spyOn(handshakeApi, 'confirm').mockResolvedValue(CONFIRMED)
  group = createGroupBump()
  close = group.start()
  await settle()
  void group.bump()
  await settle()
  expect(group.get().phase).toBe('session')
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

test('what was asked about the people before does not bring them back', async () => {
  const { reply, arrive } = held<HandshakeSession>()
  vi.spyOn(handshakeApi, 'confirm').mockReturnValue(reply)
  void group.confirm()
  bump.mockResolvedValue({ matched: { ...GROUP, session_id: 'b' } })
  void group.bump()
  await settle()
  arrive(CONFIRMED)
  await settle()
  expect(group.get().session).toMatchObject({ session_id: 'b', my_state: 'found' })
})

test('a reply for a window that is closed changes nothing', async () => {
  const { reply, arrive } = held<{ matched: HandshakeSession }>()
  bump.mockReturnValue(reply)
  void group.bump()
  await settle()
  close()
  arrive({ matched: GROUP })
  await settle()
  expect(group.get().session).toBeNull()
})

test('phones that are jolted while they connect go on connecting', async () => {
  await group.confirm()
  group.connect()
  const { reply, arrive } = held<{ handshake: HandshakeSession; friends: [] }>()
  vi.spyOn(handshakeApi, 'commit').mockReturnValue(reply)
  void group.commit()
  void group.bump()
  arrive({ handshake: CONFIRMED, friends: [] })
  await settle()
  expect([group.get().phase, bump.mock.calls.length]).toEqual(['done', 1])
})

test.each([
  ['before the user has confirmed', () => undefined],
  ['while the connection can still be called off', () => group.connect()],
])('“Not my group” on the other phone ends it here as well, %s', async (_, before) => {
  before()
  vi.spyOn(handshakeApi, 'get').mockRejectedValue(new ApiError(409, 'handshake_cancelled'))
  group.hear('handshake:cancelled', { session_id: 'a' })
  await settle()
  expect(group.get()).toEqual({ session: null, phase: 'cancelled' })
})

test('what the others did while the line was away is there when it is back', async () => {
  vi.spyOn(handshakeApi, 'get').mockRejectedValue(new ApiError(409, 'handshake_cancelled'))
  tellComeback()
  await settle()
  expect(group.get().phase).toBe('cancelled')
})

test('a connection that comes too late, because the others have left, ends it', async () => {
  group.connect()
  vi.spyOn(handshakeApi, 'commit').mockRejectedValue(new ApiError(404, 'handshake_not_found'))
  await group.commit()
  expect(group.get().phase).toBe('cancelled')
})

test('new friends stay where they are told of when the server forgets the handshake', async () => {
  group.connect()
  const friends = [{ id: 'f', display_name: 'Maya', avatar_url: null }]
  vi.spyOn(handshakeApi, 'commit').mockResolvedValue({ handshake: CONFIRMED, friends })
  await group.commit()
  vi.spyOn(handshakeApi, 'get').mockRejectedValue(new ApiError(404, 'handshake_not_found'))
  group.hear('handshake:connected', { session_id: 'a' })
  await settle()
  expect(group.get()).toMatchObject({ phase: 'done', newFriends: 1 })
})
