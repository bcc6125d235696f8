import { setTimeout as pause } from 'node:timers/promises'
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestServer, testServer } from '../../../devserver/testServer'
import { storage } from '../../platform/storage'
import type { Id } from '../../services/records/common'
import { createRoomSession, type RoomSession } from './roomSession'

// Two people in one room of the development server, over real connections.

vi.setConfig({ testTimeout: 60_000 })
vi.mock('../../platform/log')
vi.mock('../../shell/realtime/socket', async original => {
  const { emitWithAck, reactWithAck } = await original<typeof import('../../shell/realtime/socket')>()
  const soon = 400 // nobody waits 8 s for each answer that is lost
  return {
    emitWithAck: (socket: Socket, event: string, payload: object) =>
      emitWithAck(socket, event, payload, soon),
    reactWithAck: (socket: Socket, payload: Parameters<typeof reactWithAck>[1]) =>
      reactWithAck(socket, payload, soon),
  }
})

interface Person {
  name: string
  chat: RoomSession
  socket: Socket
  leave(): void
}

let server: TestServer
let room: Id
const people: Person[] = []

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  room = (await server.door('POST /reset')).ids.coffee
})
afterEach(() => {
  for (const person of people.splice(0)) person.leave()
  localStorage.clear()
})

/** News arrive in their order, each up to `lateMs` late, so that answers may overtake them. */
function withLateNews(socket: Socket, lateMs: () => number): void {
  const deliver = socket.on.bind(socket)
  socket.on = ((event: string, listener: (payload: unknown) => void) => {
    if (!event.startsWith('chat')) return deliver(event, listener)
    let last = Promise.resolve()
    return deliver(event, (payload: unknown) => {
      const line = socket.id
      last = last.then(async () => {
        await pause(lateMs())
        if (socket.id === line) listener(payload)
      })
    })
  }) as typeof socket.on
}

async function join(name: string, lateMs?: () => number): Promise<Person> {
  const { token, user_id } = await server.signIn(name)
  const socket = io(server.url, {
    auth: { token },
    transports: ['websocket'],
    forceNew: true,
    reconnectionDelay: 10,
    reconnectionDelayMax: 20,
  })
  if (lateMs) withLateNews(socket, lateMs)
  const chat = createRoomSession(room, user_id, async (id, before) => {
    const query = before ? `?before=${encodeURIComponent(before)}` : ''
    return (await server.call(`GET /chats/${id}/messages${query}`, undefined, token)).body
  })
  const stops = [chat.open(), chat.attach(socket)]
  const leave = () => {
    for (const stop of stops.reverse()) stop()
    socket.disconnect()
  }
  const person = { name, chat, socket, leave }
  people.push(person)
  await vi.waitFor(() => expect(chat.get().hasHistory).toBe(true), 5000)
  return person
}

const texts = ({ chat }: Person) => chat.get().rows.map(({ body }) => body)
const states = ({ chat }: Person) => [...new Set(chat.get().rows.map(({ state }) => state))]
const soon = (check: () => void) => vi.waitFor(check, 10_000)

async function everything({ chat }: Person): Promise<string[]> {
  while (chat.get().hasOlder) await chat.loadOlder()
  return chat.get().rows.map(({ body }) => body!)
}

/** The same numbers in every run. */
function numbers(seed: number): (below: number) => number {
  let state = seed
  return below => {
    state = (state * 1_664_525 + 1_013_904_223) % 2 ** 32
    return Math.floor((state / 2 ** 32) * below)
  }
}

test('200 cuts, delays and lost answers while two people write: nothing lost, nothing doubled, one order', async () => {
  const random = numbers(18)
  const both = [await join('host', () => random(12)), await join('guest', () => random(12))]
  const before = texts(both[0]!).length
  const written: string[] = []
  for (let trouble = 0; trouble < 200; trouble += 1) {
    const { name, chat, socket } = both[random(2)]!
    const kind = random(5)
    if (kind === 0) await server.door('POST /sockets/close', { user: name, lost: true })
    else {
      const fault = { on: 'socket chat:send', user: name }
      const kinds = [
        { delay_ms: random(40) },
        { cut: 'before' },
        { cut: 'after' },
        { cut: 'after', delay_ms: 30 },
      ]
      await server.door('POST /faults', { ...fault, ...kinds[kind - 1] })
    }
    if (socket.connected) {
      const text = random(4) === 0 ? 'ok' : `${name} ${trouble}` // some say the same again and again
      written.push(text)
      chat.sendText(text)
    }
    await pause(random(15))
  }
  await server.door('DELETE /faults')
  await pause(500) // the last lost answers
  for (const { chat } of both) {
    const times = chat.get().rows.flatMap(row => (row.state === 'sent' ? row.created_at : []))
    expect(times).toEqual([...times].sort()) // also as they came in, before the room is read again
  }
  await soon(async () => {
    await server.door('POST /sockets/close', { lost: true })
    await pause(300)
    for (const { chat } of both) {
      const failed = chat.get().rows.filter(({ state }) => state === 'failed')
      for (const { id } of failed) chat.retry(id) // the phone keeps 20 at most, the screen all
    }
    for (const person of both) expect(states(person)).toEqual(['sent'])
  })

  const [host, guest] = await Promise.all(both.map(everything))
  expect(host).toEqual(guest)
  expect(host!.slice(before).sort()).toEqual(written.sort())
  expect(await storage.keys()).toEqual([])
})
