import type { Socket } from 'socket.io-client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fix } from '../../platform/location'
import { createMeetupRoom } from './meetupRoom'

vi.mock('../../platform/log')

const phone = globalThis.__platform
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/** The client's half of a connection; a test answers for the server. */
function connection() {
  const listeners = new Map<string, (news: object) => void>()
  const sent: { event: string; payload: object; answer(reply?: object): void }[] = []
  const socket = {
    connected: true,
    emit: (event: string, payload: object, answer: () => void) => void sent.push({ event, payload, answer }),
    on: (event: string, listener: () => void) => void listeners.set(event, listener),
    off: (event: string) => void listeners.delete(event),
  }
  return {
    state: socket,
    socket: socket as unknown as Socket,
    sent,
    tell: (event: string, news: object) => listeners.get(event)?.({ room_id: 'room', ...news }),
  }
}
let server: ReturnType<typeof connection>
let room: ReturnType<typeof createMeetupRoom>
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-05-01T12:00:00Z') })
  server = connection()
  room = createMeetupRoom('room')
})
afterEach(async () => {
  stop()
  await settle()
  vi.useRealTimers()
})

const rough = { user_id: 'ben', lat: 32.1, lng: 34.8, approximate: true }
const exact = { user_id: 'ben', lat: 32.11, lng: 34.81 }
const snapshot = (...locations: object[]) => server.sent.at(-1)!.answer({ ok: true, locations })
const ben = () => room.get().locations.ben

test('a snapshot lists who is there, but puts no rough position in place of an exact one', () => {
  stop = room.receive(server.socket)
  snapshot(rough)
  expect(ben()).toMatchObject(rough)
  server.tell('location:updated', exact)
  snapshot(rough)
  expect(ben()).toMatchObject(exact)
  server.tell('location:updated', rough)
  expect(ben()).toMatchObject(rough)
  server.tell('location:updated', { ...exact, room_id: 'another' })
  expect(ben()).toMatchObject(rough)
  snapshot()
  expect(ben()).toBeUndefined()
})

test('who has arrived first stays so until the server says otherwise, and a late answer changes nothing', () => {
  stop = room.receive(server.socket)
  server.tell('meetup:arrived', { user_id: 'ben', arrived_at: 'first' })
  server.tell('meetup:arrived', { user_id: 'ben', arrived_at: 'second' })
  expect(room.get().arrivals).toEqual({ ben: 'first' })
  stop()
  server.sent[0]!.answer({ ok: true, locations: [exact], arrivals: {} })
  server.tell('location:updated', exact)
  expect([room.get().arrivals, ben()]).toEqual([{ ben: 'first' }, undefined])
})

function moveTo(lat: number, more: Partial<Fix> = {}) {
  phone.set('location', { fix: { lat, lng: 34.8, accuracy: 12, timestamp: null, mocked: false, ...more } })
}
const positions = () =>
  server.sent.filter(({ event }) => event === 'location:update').map(({ payload }) => payload)

test('positions leave every five seconds at most, again after half a minute, and only over a connection', async () => {
  phone.set('location', { permission: { granted: true, canAskAgain: true, answer: true } })
  moveTo(32)
  stop = room.share(server.socket)
  await settle(1)
  for (const lat of [32.001, 32.002, 32.003, 32.004, 32.005]) {
    moveTo(lat)
    await settle(1000)
  }
  moveTo(32.006)
  expect(positions()).toEqual([
    { lat: 32, lng: 34.8, accuracy_m: 12 },
    { lat: 32.006, lng: 34.8, accuracy_m: 12 },
  ])
  await settle(60_000)
  expect(positions()).toHaveLength(3)

  server.state.connected = false
  moveTo(32.1, { accuracy: null, mocked: true })
  await settle(60_000)
  expect([positions().length, room.get().me]).toEqual([3, { lat: 32.1, lng: 34.8 }])
  server.state.connected = true
  server.tell('connect', {})
  expect(positions()[3]).toEqual({ lat: 32.1, lng: 34.8, mocked: true })

  server.sent.at(-1)!.answer({ ok: false, error: 'mock_location_refused' })
  expect(room.get().sharingIssue).toBe('mock_location_refused')
  server.sent.at(-1)!.answer({ ok: false, error: 'rate_limited' })
  expect(room.get().sharingIssue).toBe('mock_location_refused')
  server.sent.at(-1)!.answer({ ok: true })
  expect(room.get().sharingIssue).toBeNull()

  stop()
  moveTo(32.2)
  await settle(60_000)
  expect(positions()).toHaveLength(4)
})
