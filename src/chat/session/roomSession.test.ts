import { setTimeout as pause } from 'node:timers/promises'
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { plainPng } from '../../../devserver/core/picture'
import { type TestServer, testServer } from '../../../devserver/testServer'
import { storage } from '../../platform/storage'
import type { Id } from '../../services/records/common'
import { createRoomSession, type RoomSession, type SendOutcome } from './roomSession'

// Two people in one room of the development server, over real connections.

vi.setConfig({ testTimeout: 60_000 })
vi.mock('../../platform/log')
vi.mock('../../shell/realtime/socket', async original => {
  const { emitWithAck, reactWithAck, ...others } =
    await original<typeof import('../../shell/realtime/socket')>()
  const soon = 400 // nobody waits 8 s for each answer that is lost
  return {
    ...others,
    emitWithAck: ((socket, event, payload) =>
      emitWithAck(socket, event, payload, soon)) as typeof emitWithAck,
    reactWithAck: ((socket, payload) => reactWithAck(socket, payload, soon)) as typeof reactWithAck,
  }
})

interface Person {
  name: string
  token: string
  /** The latest visit to the room. */
  readonly chat: RoomSession
  socket: Socket
  /** Leaves the room and enters it again at once. */
  comeBack(): void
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
  const enter = () => {
    const chat = createRoomSession(room, user_id, async (id, before) => {
      const query = before ? `?before=${encodeURIComponent(before)}` : ''
      return (await server.call(`GET /chats/${id}/messages${query}`, undefined, token)).body
    })
    const [close, detach] = [chat.open(), chat.attach(socket)]
    const exit = () => {
      detach()
      close()
    }
    return { chat, exit }
  }
  let visit = enter()
  const person: Person = {
    name,
    token,
    socket,
    get chat() {
      return visit.chat
    },
    comeBack() {
      visit.exit()
      visit = enter()
    },
    leave() {
      visit.exit()
      socket.disconnect()
    },
  }
  people.push(person)
  await vi.waitFor(() => expect(person.chat.get().hasHistory).toBe(true), 5000)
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

const takeBack = async ({ chat, token }: Person) => {
  const { id } = chat.get().rows.at(-1)!
  await server.call(`DELETE /messages/${id}?scope=everyone`, undefined, token)
  await soon(() => expect(chat.get().rows.at(-1)!.deleted_at).toBeTruthy())
}

/** All are of the same size, as those of one camera are. */
const PHOTO = { body: '📷', media: { kind: 'image', width: 8, height: 6 } } as const

async function upload({ token }: Person, id: string): Promise<void> {
  const form = new FormData()
  const picture = new Uint8Array(plainPng(8, 6, [0, 0, 0]))
  form.append('file', new Blob([picture], { type: 'image/png' }), 'photo.png')
  form.append('client_id', id)
  await server.call(`POST /chats/${room}/media`, form, token)
}

/** The server has it, but nobody says so. */
function sendPhotoInVain(person: Person): void {
  person.chat.send({
    ...PHOTO,
    async post(id) {
      await upload(person, id)
      throw new Error('no answer')
    },
  })
}

test('what has arrived without an answer doesn’t come back as not sent when it is deleted', async () => {
  const host = await join('host')
  const before = texts(host).length
  sendPhotoInVain(host)
  await soon(() => expect(texts(host)).toHaveLength(before + 1))
  await soon(() => expect(states(host)).toEqual(['sent']))
  await takeBack(host)
  expect(states(host)).toEqual(['sent'])

  await server.door('POST /faults', { on: 'socket chat:join', delay_ms: 100 })
  host.chat.sendText('Its answer comes while the room is entered again')
  host.comeBack()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  await takeBack(host)
  expect(states(host)).toEqual(['sent'])
  expect(texts(host)).toHaveLength(before + 2)
})

test('a photo that is refused says so, also when the user has sent one like it from another phone', async () => {
  const host = await join('host')
  const before = texts(host).length
  let refuse = () => {}
  const refused = new Promise<SendOutcome>(resolve => {
    refuse = () => resolve({ ok: false, error: 'media.policy_violation' })
  })
  host.chat.send({ ...PHOTO, post: () => refused })
  await upload(host, 'of the other phone')
  await soon(() => expect(states(host)).toEqual(['sent']))
  refuse()
  await soon(() => expect(states(host)).toContain('failed'))
  expect(texts(host)).toHaveLength(before + 2)
})

test('a room that the server doesn’t let in at once, or answers too late, is heard again all the same', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const refusal = { status: 200, body: { ok: false, error: 'rate_limited' } }
  await server.door('POST /faults', { on: 'socket chat:join', user: 'host', reply: refusal })
  await server.door('POST /faults', { on: 'socket chat:join', user: 'guest', delay_ms: 600 })
  await server.door('POST /sockets/close', { lost: true })
  await soon(async () => expect((await server.door('GET /calls?path=chat:join')).calls).toHaveLength(6))
  for (const { chat, name } of [host, guest]) chat.sendText(`${name} is back`)
  for (const person of [host, guest]) {
    await soon(() => expect(texts(person).slice(-2).sort()).toEqual(['guest is back', 'host is back']))
    expect(person.chat.get().isOffline).toBe(false)
  }
})

test('after a break what one has scrolled up to is still there, unless others are missing below it', async () => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'guest', members: ['host'] }],
    chats: [{ room: 'walk', messages: 130 }],
  })
  room = ids.walk
  const [host, guest] = [await join('host'), await join('guest')]
  const all = await everything(host)
  await everything(guest)
  const away = async (meanwhile: () => Promise<unknown>) => {
    host.socket.disconnect()
    await meanwhile()
    host.socket.connect()
  }

  // of the last hour, above the newest page
  const taken = guest.chat.get().rows.findLast((row, i) => i < 80 && row.sender_id === guest.chat.userId)!
  await away(() => server.call(`DELETE /messages/${taken.id}?scope=everyone`, undefined, guest.token))
  await soon(() => expect(host.chat.get().rows.find(({ id }) => id === taken.id)?.deleted_at).toBeTruthy())
  expect(texts(host)).toHaveLength(all.length)
  expect(host.chat.get().hasOlder).toBe(false)

  await away(async () => {
    for (let n = 1; n <= 60; n += 1) guest.chat.sendText(`Missed ${n}`)
    await soon(() => expect(states(guest)).toEqual(['sent']))
  })
  await soon(() => expect(texts(host)).toContain('Missed 60'))
  expect(texts(host)).toHaveLength(50)
  expect(await everything(host)).toEqual(texts(guest))
})

test('who has handed their activity over on another phone is out of its room', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  await server.call(`POST /intents/${room}/host/leave`, undefined, host.token)
  await server.call(`POST /intents/${room}/host/offer/respond`, { accept: true }, guest.token)
  await soon(() => expect(host.chat.get().closed).toBe(true))
  expect(guest.chat.get().closed).toBe(false)
})
