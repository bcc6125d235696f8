import { setTimeout as pause } from 'node:timers/promises'
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { plainPng } from '../../../devserver/core/picture'
import { type TestServer, testServer } from '../../../devserver/testServer'
import { initI18n } from '../../i18n/i18n'
import { blobAt, keepBlob } from '../../platform/blobs'
import { storage } from '../../platform/storage'
import { chatApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { ChatMessage } from '../../services/records/chat'
import type { Id } from '../../services/records/common'
import { runResets } from '../../services/resets'
import { setAuthSession } from '../../services/tokens'
import { clearError, subscribePopups } from '../../ui/popups'
import type { PickedMedia } from '../media/pickedMedia'
import { serverClock } from './expiry'
import { createRoomSession, type RoomSession } from './roomSession'
import { isUndecided } from './rows'
import { retry, sendAfter, sendTexts } from './sending'

// Two people in one room of the development server, over real connections.

vi.setConfig({ testTimeout: 60_000 })
vi.mock('../../platform/log')
vi.mock('expo-router', () => ({ router: {} }))
/** Nobody waits 8 s for each answer that is lost. */
const answers = vi.hoisted(() => ({ withinMs: 400 }))
vi.mock('../../shell/realtime/socket', async original => {
  const { emitWithAck, reactWithAck, ...others } =
    await original<typeof import('../../shell/realtime/socket')>()
  return {
    ...others,
    emitWithAck: ((socket, event, payload) =>
      emitWithAck(socket, event, payload, answers.withinMs)) as typeof emitWithAck,
    reactWithAck: ((socket, payload) =>
      reactWithAck(socket, payload, answers.withinMs)) as typeof reactWithAck,
  }
})

vi.mock('../../shell/realtime/reconnect', async original => ({
  ...(await original<typeof import('../../shell/realtime/reconnect')>()),
  reconnectCatchUpDelay: () => 20, // there are no other phones
}))

interface Person {
  name: string
  token: string
  /** The latest visit to the room. */
  readonly chat: RoomSession
  socket: Socket
  /** Leaves the room; the app goes on. */
  goOut(): void
  /** Enters the room again. */
  comeBack(): void
  /** As a start of the app does: what is kept on the phone goes out. */
  startAnew(): void
  /** For good. */
  leave(): void
}

let server: TestServer
let room: Id
const people: Person[] = []

beforeAll(async () => {
  await initI18n()
  server = await testServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  room = (await server.door('POST /reset')).ids.coffee
})
afterEach(() => {
  for (const person of people.splice(0)) person.leave()
  runResets()
  localStorage.clear()
  answers.withinMs = 400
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
  const loadPage = async (id: Id, before?: string) => {
    const query = before ? `?before=${encodeURIComponent(before)}` : ''
    const { status, body } = await server.call(`GET /chats/${id}/messages${query}`, undefined, token)
    if (status !== 200) throw new ApiError(status, body.error)
    return body
  }
  const enter = () => {
    const chat = createRoomSession(room, user_id, loadPage)
    const [close, detach] = [chat.open(), chat.attach(socket)]
    let exit = () => {
      exit = () => undefined
      detach()
      close()
    }
    return { chat, exit: () => exit() }
  }
  let stopTexts = sendTexts(socket, user_id, loadPage)
  let visit = enter()
  const person: Person = {
    name,
    token,
    socket,
    get chat() {
      return visit.chat
    },
    goOut: () => visit.exit(),
    comeBack() {
      visit.exit()
      visit = enter()
    },
    startAnew() {
      stopTexts()
      runResets()
      stopTexts = sendTexts(socket, user_id, loadPage)
    },
    leave() {
      visit.exit()
      stopTexts()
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
const refusal = (error: string) => ({ reply: { status: 200, body: { ok: false, error } } })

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

/** The next text gets lost, or its answer, or either is slow; or the whole line breaks. */
async function trouble({ name: user }: Person, random: (below: number) => number): Promise<void> {
  const faults = [
    { delay_ms: random(40) },
    { cut: 'before' },
    { cut: 'after' },
    { cut: 'after', delay_ms: 30 },
  ]
  const fault = faults[random(5) - 1]
  if (fault) await server.door('POST /faults', { on: 'socket chat:send', user, ...fault })
  else await server.door('POST /sockets/close', { user, lost: true })
}

test('200 cuts, delays and lost answers while two people write: nothing lost, nothing doubled, one order', async () => {
  const random = numbers(18)
  const both = [await join('host', () => random(12)), await join('guest', () => random(12))]
  const before = texts(both[0]!).length
  const written: string[] = []
  for (let n = 0; n < 200; n += 1) {
    const one = both[random(2)]!
    await trouble(one, random)
    if (one.socket.connected) {
      const text = random(4) === 0 ? 'ok' : `${one.name} ${n}` // some say the same again and again
      written.push(text)
      one.chat.send(text)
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
    for (const person of both) expect(states(person)).toEqual(['sent'])
  })

  await soon(async () => {
    const [host, guest] = await Promise.all(both.map(everything))
    expect(host).toEqual(guest) // the last news are late, too
    expect(host!.slice(before).sort()).toEqual(written.sort())
  })
  expect(await storage.keys()).toEqual([])
})

test('who goes in and out while the line breaks has every text arrive once, also from a chat that they left', async () => {
  const random = numbers(38)
  const [host, guest] = [await join('host', () => random(12)), await join('guest')]
  const before = texts(guest).length
  const written: string[] = []
  for (let round = 0; round < 4; round += 1) {
    for (let n = 0; n < 12; n += 1) {
      if (random(2)) host.comeBack()
      await trouble(host, random)
      written.push(`Text ${round} ${n}`)
      host.chat.send(`Text ${round} ${n}`)
      await pause(random(30))
      if (random(3) === 0) host.goOut()
      await pause(random(60))
    }
    if (random(3)) host.goOut()
    else host.comeBack()
    await server.door('DELETE /faults')
    await server.door('POST /sockets/close', { lost: true })
    await soon(async () => expect(await storage.keys()).toEqual([]))
  }
  await soon(() => expect(texts(guest).slice(before).sort()).toEqual(written.sort()))
})

test('what waits goes out in the order in which it was written, whoever sends it', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const written: string[] = []
  const writeInVain = async (text: string) => {
    await server.door('POST /faults', { on: 'socket chat:send', user: 'host', cut: 'before', times: 0 })
    host.chat.send(text)
    await soon(() => expect(host.chat.get().rows.at(-1)).toMatchObject({ body: text, state: 'failed' }))
    written.push(text)
    await server.door('DELETE /faults')
  }
  const arrives = () => soon(() => expect(texts(guest).slice(-written.length)).toEqual(written))

  for (const text of ['I am in the lift', 'Third floor']) await writeInVain(text)
  host.goOut()
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await arrives()

  host.comeBack()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  for (const text of ['Second floor', 'Out now']) await writeInVain(text)
  await server.door('POST /faults', { on: 'socket chat:join', user: 'host', delay_ms: 100 })
  await server.door('POST /faults', { on: 'socket chat:send', user: 'host', delay_ms: 300 })
  host.comeBack()
  host.chat.send('Here') // before the others could go
  written.push('Here')
  await soon(() => expect(host.chat.get().rows.filter(({ state }) => state === 'sending')).toHaveLength(3))
  await soon(() => expect(texts(host).slice(-written.length)).toEqual(written))
  await arrives()
})

test('of several new texts none overtakes another while an old one goes out', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  await server.door('POST /faults', { on: 'socket chat:send', user: 'host', cut: 'before' })
  host.chat.send('In the lift')
  await soon(() => expect(states(host)).toContain('failed'))
  await server.door('POST /faults', { on: 'socket chat:join', user: 'host', delay_ms: 100 })
  await server.door('POST /faults', { on: 'socket chat:send', user: 'host', times: 0, delay_ms: 300 })
  host.comeBack()
  host.chat.send('Out') // waits for the one from the lift
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  await pause(50) // that one is on its way
  host.chat.send('At the door')
  await soon(() => expect(texts(guest).slice(-3)).toEqual(['In the lift', 'Out', 'At the door']))
})

test('once its chat is deleted, no text that waited for its turn brings it back', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const before = texts(guest)
  await server.door('POST /faults', { on: 'socket chat:send', user: 'host', cut: 'before', times: 2 })
  host.chat.send('In the lift')
  await soon(() => expect(states(host)).toContain('failed'))
  await server.door('POST /faults', { on: 'socket chat:join', user: 'host', delay_ms: 200 })
  host.comeBack()
  await soon(() => expect(texts(host)).toEqual(['In the lift']))
  host.chat.send('Out') // waits for the one from the lift
  host.chat.empty()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  await pause(100)
  expect(texts(guest)).toEqual(before)
  expect(await storage.keys()).toEqual([])
})

test('what is refused once its chat was deleted or left is no news', async () => {
  const host = await join('host')
  const told = vi.fn()
  const stop = subscribePopups(told)
  await server.door('POST /faults', { on: 'socket chat:send', delay_ms: 100, ...refusal('room_not_found') })
  host.chat.send('On my way')
  await soon(async () => expect((await server.door('GET /calls?path=chat:send')).calls).toHaveLength(1))
  host.chat.empty()
  host.goOut()
  await pause(200)
  expect(told).not.toHaveBeenCalled()
  stop()
})

test.each([
  ['goes on waiting', () => undefined],
  ['has left the chat', (host: Person) => host.goOut()],
])('forty texts from a tunnel all arrive, in order, and their user %s', async (_, then) => {
  const [host, guest] = [await join('host'), await join('guest')]
  const before = texts(guest).length
  const written = Array.from({ length: 40 }, (_, n) => `Lamp ${n}`)
  await server.door('POST /faults', { on: 'socket chat:send', cut: 'before', times: 0 })
  for (const text of written) host.chat.send(text)
  await soon(() =>
    expect(
      host.chat
        .get()
        .rows.slice(-40)
        .every(row => row.state === 'failed'),
    ).toBe(true),
  )
  then(host)
  await server.door('DELETE /faults')
  const reply = { status: 200, body: { ok: false, error: 'rate_limited' } }
  await server.door('POST /faults', { on: 'socket chat:send', reply }) // the others don't overtake the first
  await soon(async () => {
    await server.door('POST /sockets/close', { user: 'host', lost: true })
    await pause(300)
    expect(texts(guest)).toHaveLength(before + 40)
  })
  expect(texts(guest).slice(before)).toEqual(written)
})

test('on a slow line the next text doesn’t wait for the answer to the last one', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const before = texts(guest)
  answers.withinMs = 8000
  await server.door('POST /faults', { on: 'socket chat:send', times: 0, delay_ms: 3000 })
  for (const body of ['Hey', 'You there?']) host.chat.send(body)
  await soon(async () => {
    expect((await server.door('GET /calls?path=chat:send')).calls).toHaveLength(2)
  })
  expect(texts(guest)).toEqual(before)
  await soon(() => expect(texts(guest)).toEqual([...before, 'Hey', 'You there?']))
})

test('a new text doesn’t wait for those that are in line again when they turn out to be there', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  await server.door('POST /faults', { on: 'socket chat:send', times: 0, delay_ms: 600 })
  for (let n = 0; n < 10; n++) host.chat.send(`Lamp ${n}`)
  await pause(500)
  host.chat.send('Here')
  await pause(1500) // ten answers would take 4 s
  expect(texts(guest).at(-1)).toBe('Here')
})

test('what is refused after its chat was left is told once for each chat, and holds nothing else up', async () => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'host', members: ['guest'] }],
  })
  const told: string[] = []
  const stop = subscribePopups(popup => popup && told.push(popup.message))
  const host = await join('host')
  vi.spyOn(chatApi, 'sendMedia').mockImplementation(async () => {
    await pause(100)
    throw new ApiError(422, 'content_rejected')
  })
  for (const photo of [PHOTO, PHOTO]) host.chat.send(photo)
  host.goOut()
  await soon(() => expect(told).toHaveLength(1))

  const coffee = room
  room = ids.walk
  host.comeBack()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  await server.door('POST /faults', { on: 'socket chat:send', delay_ms: 100, ...refusal('content_rejected') })
  for (const body of ['Rude', 'Polite']) host.chat.send(body)
  host.goOut()
  await soon(() => expect(told).toHaveLength(2)) // once the first one may be said again
  host.comeBack()
  await soon(() => expect(texts(host)).toEqual(['Rude', 'Polite']))
  expect(states(host)).toEqual(['failed', 'sent'])

  room = coffee
  host.comeBack()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  expect(states(host)).toEqual(['sent', 'failed'])
  expect(told).toHaveLength(2)
  stop()
})

test('a text that the server chokes on does not keep the others back', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  await server.door('POST /faults', { on: 'socket chat:send', times: 2, ...refusal('unknown_error') })
  host.chat.send('?')
  await soon(() => expect(states(host)).toContain('failed'))
  host.chat.send('Are you there?')
  await soon(() => expect(texts(guest).at(-1)).toBe('Are you there?'))
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await soon(() => expect(texts(guest).at(-1)).toBe('?'))
})

test('a text that is refused once its chat is open again is told there only', async () => {
  const host = await join('host')
  const told: string[] = []
  const stop = subscribePopups(popup => popup && told.push(popup.message))
  const rude = refusal('content_rejected')
  await server.door('POST /faults', { on: 'socket chat:send', times: 0, delay_ms: 100, ...rude })
  host.chat.send('Rude')
  host.comeBack()
  await soon(() => {
    expect(host.chat.get().rows.at(-1)).toMatchObject({ body: 'Rude', error: 'content_rejected' })
  })
  expect(told).toEqual([])
  await soon(async () => expect(await storage.keys()).toEqual([]))
  stop()
})

test('a text that arrives late is no longer kept, or an hour from now it would be told as unsent', async () => {
  const host = await join('host')
  await server.door('POST /faults', { on: 'socket chat:send', delay_ms: 800 })
  host.chat.send('Slowly')
  await soon(() => expect(states(host)).toContain('failed'))
  await soon(() => expect(states(host)).toEqual(['sent']))
  await soon(async () => expect(await storage.keys()).toEqual([]))
})

test('a text whose answer is lost doesn’t come back once everything is deleted', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const calls = async () => (await server.door('GET /calls?path=chat:send')).calls.length
  await server.door('POST /faults', { on: 'socket chat:send', cut: 'after' })
  guest.chat.send('Sunny')
  await soon(() => expect(texts(host)).toContain('Sunny'))
  await server.door('POST /faults', { on: 'socket chat:send', delay_ms: 200 })
  await soon(async () => expect(await calls()).toBe(2)) // it asks for the answer at once
  await server.call(`DELETE /chats/${room}?scope=everyone`, undefined, host.token)
  await soon(() => expect(texts(guest)).not.toContain('Sunny'))
  await soon(async () => expect(await storage.keys()).toEqual([]))
  expect(texts(guest)).toEqual([])
})

test('where every answer is late, the next text waits for none of them', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const calls = async () => (await server.door('GET /calls?path=chat:send')).calls.length
  await server.door('POST /faults', { on: 'socket chat:send', times: 0, delay_ms: 2000 })
  host.chat.send('Hey')
  await soon(() => expect(texts(guest).at(-1)).toBe('Hey'))
  await soon(async () => expect(await calls()).toBe(2)) // once more, for the answer
  await pause(500) // that is late, too
  answers.withinMs = 8000
  host.chat.send('You there?')
  await vi.waitFor(async () => expect(await calls()).toBe(4), 1000)
})

test('what an earlier run of the app could not send is not told as failed: it may have arrived', async () => {
  const host = await join('host')
  host.goOut()
  host.socket.disconnect()
  const texts = [{ id: 'kept', body: 'Almost there', created_at: new Date().toISOString() }]
  await storage.set(`mevra.chatOutbox:${host.chat.userId}:${room}`, JSON.stringify(texts))
  host.startAnew()
  host.comeBack()
  await soon(() => expect(host.chat.get().rows.at(-1)?.id).toBe('kept'))
  expect(isUndecided(host.chat.get().rows.at(-1)!)).toBe(true)
})

test('what is written before the phone has read the older texts goes out after them', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const kept = [{ id: 'kept', body: 'In the lift', created_at: new Date().toISOString() }]
  await storage.set(`mevra.chatOutbox:${host.chat.userId}:${room}`, JSON.stringify(kept))
  const read = storage.get
  vi.spyOn(storage, 'get').mockImplementationOnce(key => pause(100).then(() => read(key)))
  host.startAnew()
  host.chat.send('Out')
  await soon(() => expect(texts(guest).slice(-2)).toEqual(['In the lift', 'Out']))
})

test('a text whose chat was left has an hour, on a phone that is hours off, too', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const now = Date.now()
  host.socket.disconnect()
  serverClock.heard({ created_at: new Date(now - 2 * 3_600_000).toISOString() })
  host.chat.send('Just now')
  host.goOut()
  const key = `mevra.chatOutbox:${host.chat.userId}:${room}`
  const keptAt = async () => JSON.parse((await storage.get(key)) ?? '[{}]')[0].created_at
  await soon(async () => expect(Date.parse(await keptAt())).toBeGreaterThanOrEqual(now))
  const before = await keptAt()
  serverClock.heard({ created_at: new Date().toISOString() }) // a start of the app knows only the phone's time

  await server.door('POST /faults', { on: 'socket chat:send', ...refusal('service_busy') })
  host.startAnew()
  host.socket.connect()
  await soon(async () => expect((await server.door('GET /calls?path=chat:send')).calls).toHaveLength(1))
  await pause(50)
  expect(await keptAt()).toBe(before) // nobody has seen that attempt
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await soon(() => expect(texts(guest).at(-1)).toBe('Just now'))
})

test('what waited for more than an hour is told instead of sent, and its chat still has it', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const told: string[] = []
  const stop = subscribePopups(popup => {
    if (!popup) return
    told.push(popup.message)
    setTimeout(() => clearError(popup.id)) // it was read, and may be said again
  })
  const key = `mevra.chatOutbox:${host.chat.userId}:${room}`
  const text = (id: string, minutes: number) => {
    const created_at = new Date(Date.now() - minutes * 60_000).toISOString()
    return { id, body: id, created_at }
  }
  host.goOut()
  const kept = [text('Too late', 61), text('Too late as well', 61), text('In time', 59)]
  await storage.set(key, JSON.stringify(kept))
  await storage.set(`${key}2`, JSON.stringify([text('Too late for somebody else', 61)]))
  host.startAnew()
  await soon(() => expect(texts(guest)).toContain('In time'))
  expect(texts(guest)).not.toContain('Too late')
  await soon(() => expect(told).toHaveLength(2)) // each leads to its own chat
  await storage.remove(`${key}2`)
  host.comeBack()
  await soon(() => expect(texts(host)).toContain('In time'))
  expect(told).toHaveLength(2)
  stop()
  expect(host.chat.get().rows.find(({ body }) => body === 'Too late')?.error).toBe('network_error')
  await soon(async () => expect(await storage.get(key)).not.toContain('In time'))
  expect(await storage.get(key)).toContain('Too late') // its user may still want to send it

  host.goOut()
  await storage.set(key, JSON.stringify([text('Yesterday', 25 * 60)]))
  host.startAnew()
  for (const shown of [true, false]) {
    host.comeBack()
    await soon(() => expect(host.chat.get().hasHistory).toBe(true))
    await soon(() => expect(texts(host).includes('Yesterday')).toBe(shown))
  }
})

test('what arrived more than an hour ago without an answer is not told as unsent', async () => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'host', members: ['guest'] }],
    chats: [
      {
        room: 'walk',
        messages: [
          { from: 'host', body: 'On my way', minutes_ago: 61 },
          ...Array.from({ length: 50 }, (_, n) => ({ from: 'guest', body: `${n}`, minutes_ago: 50 - n })),
        ],
      },
    ],
  })
  const host = await join('host')
  const told = vi.fn()
  const stop = subscribePopups(popup => popup && told(popup.message))
  const created_at = new Date(Date.now() - 61 * 60_000).toISOString()
  const texts = [{ id: 'kept', body: 'On my way', created_at }]
  await storage.set(`mevra.chatOutbox:${host.chat.userId}:${ids.walk}`, JSON.stringify(texts))
  const path = `/chats/${ids.walk}/messages`
  await server.door('POST /faults', { on: `GET ${path}`, reply: { status: 503 } })
  host.startAnew()
  await soon(async () => expect((await server.door(`GET /calls?path=${path}`)).calls).toHaveLength(1))
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await soon(async () => expect(await storage.keys()).toEqual([]))
  expect(told).not.toHaveBeenCalled()
  stop()
})

test('a text written right after another time to keep messages was chosen is kept for that long', async () => {
  const host = await join('host')
  await server.door('POST /faults', { on: 'PUT /chats/*/settings', delay_ms: 200 })
  const choice = { message_retention: '1_min' }
  sendAfter(room, server.call(`PUT /chats/${room}/settings`, choice, host.token))
  host.comeBack()
  host.chat.send('For your eyes only')
  await soon(() => expect(states(host)).toEqual(['sent']))
  expect(host.chat.get().rows.at(-1)).toMatchObject({
    body: 'For your eyes only',
    expires_at: expect.any(String),
  })
})

test('a voice message that waits for another choice goes out for nobody else', async () => {
  const host = await join('host')
  let choose = () => {}
  sendAfter(
    room,
    new Promise<void>(resolve => {
      choose = resolve
    }),
  )
  const post = vi.spyOn(chatApi, 'sendVoice').mockReturnValue(new Promise(() => {}))
  host.chat.send({ uri: '', durationMs: 1000, transcript: '', mimeType: 'audio/mp4', temp: true })
  setAuthSession({ userId: 'third', token: '', refreshToken: null, expiresAt: 0 })
  choose()
  await pause(50)
  expect(post).not.toHaveBeenCalled()
})

test('what waits stays on the phone when its user has signed out, and goes out for nobody else', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const before = texts(guest)
  await server.door('POST /faults', { on: 'socket chat:send', cut: 'before' })
  host.chat.send('Mine')
  host.goOut()
  await pause(100)
  setAuthSession({ userId: 'next', token: '', refreshToken: null, expiresAt: 0 })
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await soon(() => expect(host.socket.connected).toBe(true))
  await pause(200)
  expect(texts(guest)).toEqual(before)
  expect((await server.door('GET /calls?path=chat:send')).calls).toHaveLength(1)
})

test('a reaction stands as the server has said last, whatever became of the answers', async () => {
  const host = await join('host')
  const answered = vi.fn()
  const react = (emoji: string) => void host.chat.react(host.chat.get().rows[0]!, emoji).then(answered)
  const mine = () =>
    host.chat
      .get()
      .rows[0]!.reactions?.map(({ emoji }) => emoji)
      .join() ?? ''
  const fault = (more: object) => server.door('POST /faults', { on: 'socket chat:react', ...more })

  await fault({ cut: 'after' })
  react('👍')
  await soon(() => expect(answered).toHaveBeenCalledTimes(1))
  expect(mine()).toBe('👍')
  expect(host.chat.get().error).toBeNull()

  for (const emoji of ['🎉', '🔥']) {
    await fault(refusal('rate_limited'))
    react(emoji)
    expect(mine()).toBe(emoji)
  }
  await soon(() => expect(answered).toHaveBeenCalledTimes(3))
  expect(mine()).toBe('👍')

  const told: string[] = []
  const stop = subscribePopups(popup => popup && told.push(popup.message))
  await fault({ reply: { status: 200, body: { ok: false, error: 'invalid_reaction' } } })
  react('☕')
  host.goOut()
  await soon(() => expect(told).toEqual(["You can't react with that."]))
  stop()
})

const takeBack = async ({ chat, token }: Person) => {
  const { id } = chat.get().rows.at(-1)!
  await server.call(`DELETE /messages/${id}?scope=everyone`, undefined, token)
  await soon(() => expect(chat.get().rows.at(-1)!.deleted_at).toBeTruthy())
}

/** All are of the same size, as those of one camera are. */
const PHOTO: PickedMedia = {
  kind: 'image',
  uri: 'photo.png',
  fileName: 'photo.png',
  mimeType: 'image/png',
  width: 8,
  height: 6,
  durationMs: null,
  temp: true,
}

async function upload({ token }: Person, id: string): Promise<{ message: ChatMessage }> {
  const form = new FormData()
  const picture = new Uint8Array(plainPng(8, 6, [0, 0, 0]))
  form.append('file', new Blob([picture], { type: 'image/png' }), 'photo.png')
  form.append('client_id', id)
  return (await server.call(`POST /chats/${room}/media`, form, token)).body
}

/** The server has it, but nobody says so. */
function sendPhotoInVain(person: Person): void {
  vi.spyOn(chatApi, 'sendMedia').mockImplementation(async (_room, _media, id) => {
    await upload(person, id)
    throw new Error('no answer')
  })
  person.chat.send(PHOTO)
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
  host.chat.send('Its answer comes while the room is entered again')
  host.comeBack()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  await takeBack(host)
  expect(states(host)).toEqual(['sent'])
  expect(texts(host)).toHaveLength(before + 2)
})

test('a photo that failed after its chat was left is offered there again, and to nobody else', async () => {
  const host = await join('host')
  let fail = () => {}
  const failure = new Promise<never>((_, reject) => {
    fail = () => reject(new Error('offline'))
  })
  const post = vi.spyOn(chatApi, 'sendMedia').mockReturnValue(failure)
  host.chat.send(PHOTO)
  host.comeBack()
  await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  expect(states(host)).toEqual(['sent', 'sending'])
  fail()
  await soon(() => expect(states(host)).toContain('failed'))
  host.comeBack()
  const photo = host.chat.get().rows.find(({ state }) => state === 'failed')!
  retry(photo.id)
  await soon(() => expect(post.mock.calls.map(([, , id]) => id)).toEqual([photo.id, photo.id]))

  await soon(() => expect(states(host)).toContain('failed'))
  setAuthSession({ userId: 'another', token: '', refreshToken: null, expiresAt: 0 })
  runResets()
  host.comeBack() // the screen goes after the account
  expect(texts(host)).toEqual([])
})

test('photos whose upload has ended with the app are told once as unsent, and never sent twice', async () => {
  const host = await join('host')
  const told: string[] = []
  const stop = subscribePopups(popup => popup && told.push(popup.message))
  const unsent = () => host.chat.get().rows.filter(({ state }) => state === 'failed')
  const photos = () => host.chat.get().rows.filter(({ media, state }) => media && state === 'sent')
  const uris = ['arrived', 'lost'].map(name => keepBlob(new Blob([name])))
  const post = vi.spyOn(chatApi, 'sendMedia').mockImplementation(async (_room, _media, id) => {
    await upload(host, id)
    return new Promise(() => {}) // the app ends before the answer
  })
  for (const uri of uris) host.chat.send({ ...PHOTO, uri })
  await soon(() => expect(photos()).toHaveLength(1))
  host.goOut()
  host.startAnew()
  await soon(() => expect(told).toEqual(['No connection, message not sent']))
  for (const start of [host.comeBack, host.startAnew, host.comeBack]) {
    start()
    await soon(() => expect(host.chat.get().hasHistory).toBe(true))
  }
  await soon(() => expect(unsent().map(({ localUri }) => localUri)).toEqual(uris))
  expect(told).toHaveLength(1) // its user knows
  stop()

  post.mockImplementation((_room, _media, id) => upload(host, id))
  for (const { id } of unsent()) retry(id)
  await soon(() => expect(photos()).toHaveLength(2))
  expect(unsent()).toEqual([])
  expect(uris.filter(blobAt)).toEqual([])
  await soon(async () => expect(await storage.keys()).toEqual([]))
})

test('a photo that is refused says so, also when the user has sent one like it from another phone', async () => {
  const host = await join('host')
  const before = texts(host).length
  let refuse = () => {}
  const refused = new Promise<never>((_, reject) => {
    refuse = () => reject(new ApiError(422, 'media_rejected', 'policy_violation'))
  })
  vi.spyOn(chatApi, 'sendMedia').mockReturnValue(refused)
  const uri = keepBlob(new Blob(['photo']))
  host.chat.send({ ...PHOTO, uri })
  await upload(host, 'of the other phone')
  await soon(() => expect(states(host)).toEqual(['sent']))
  refuse()
  await soon(() => expect(states(host)).toContain('failed'))
  expect(texts(host)).toHaveLength(before + 2)
  expect(blobAt(uri)).toBeDefined()
  host.goOut() // nobody can send it any more
  expect(blobAt(uri)).toBeUndefined()
})

test('a room that the server doesn’t let in at once, or answers too late, is heard again all the same', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  await server.door('POST /faults', { on: 'socket chat:join', user: 'host', ...refusal('rate_limited') })
  await server.door('POST /faults', { on: 'socket chat:join', user: 'guest', delay_ms: 600 })
  await server.door('POST /sockets/close', { lost: true })
  await soon(async () => expect((await server.door('GET /calls?path=chat:join')).calls).toHaveLength(6))
  for (const { chat, name } of [host, guest]) chat.send(`${name} is back`)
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
    for (let n = 1; n <= 60; n += 1) guest.chat.send(`Missed ${n}`)
    await soon(() => expect(states(guest)).toEqual(['sent']))
  })
  await soon(() => expect(texts(host)).toContain('Missed 60'))
  expect(texts(host)).toHaveLength(50)
  expect(await everything(host)).toEqual(texts(guest))
})

test('older messages that got lost on their way come when the line is back', async () => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'guest', members: ['host'] }],
    chats: [{ room: 'walk', messages: 130 }],
  })
  room = ids.walk
  const host = await join('host')
  await server.door('POST /faults', { on: 'GET /chats/*/messages', reply: { status: 500 } })
  await host.chat.loadOlder()
  expect(texts(host)).toHaveLength(50)
  await server.door('POST /sockets/close', { lost: true })
  await soon(() => expect(texts(host)).toHaveLength(100))
})

test('who has handed their activity over on another phone is out of its room', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  await server.call(`POST /intents/${room}/host/leave`, undefined, host.token)
  await server.call(`POST /intents/${room}/host/offer/respond`, { accept: true }, guest.token)
  await soon(() => expect(host.chat.get().closed).toBe(true))
  expect(guest.chat.get().closed).toBe(false)
})

test('a chat that was over and comes back has its messages', async () => {
  const [host, guest] = [await join('host'), await join('guest')]
  const before = texts(host)
  const block = (call: string) => server.call(`${call} /friends/${host.chat.userId}/block`, {}, guest.token)
  await block('POST')
  await soon(() => expect(host.chat.get().closed).toBe(true))
  expect(texts(host)).toEqual([])
  await block('DELETE')
  await host.chat.reload() // as when its screen comes to the front again
  expect(host.chat.get().closed).toBe(false)
  expect(texts(host)).toEqual(before)
})
