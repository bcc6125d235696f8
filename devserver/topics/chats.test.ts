// @vitest-environment node
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { SignInReply } from '../../src/services/records/account'
import { type TestServer, testServer } from '../testServer.ts'

let server: TestServer
let room: string
let ids: Record<string, string>
const people: Record<string, SignInReply> = {}
const sockets: Record<string, Socket> = {}
/**
 * What both sockets received, in order of arrival. Tests may replace the array, since the
 * listeners look the variable up at each event.
 */
let heard: [who: string, event: string, payload: unknown][]

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
afterEach(() => {
  // Otherwise sockets of an earlier test would go on writing into the next one's list.
  for (const socket of Object.values(sockets)) socket.disconnect()
})
beforeEach(async () => {
  ids = (await server.door('POST /reset')).ids
  heard = []
  for (const key of ['host', 'guest']) {
    people[key] = await server.signIn(key)
    // With forceNew each user has a connection of their own. The short delay lets a lost one
    // return within the second that waitFor allows by default.
    const socket = io(server.url, {
      transports: ['websocket'],
      auth: { token: people[key].token },
      forceNew: true,
      reconnectionDelay: 10,
    })
    sockets[key] = socket
    socket.onAny((event, payload) => heard.push([key, event, payload]))
  }
  room = (await call('host', 'POST /dms', { friend_id: people.guest!.user_id })).body.room_id
  // Events for a room reach only sockets that have joined it, so both join before a test starts.
  for (const socket of Object.values(sockets)) await socket.emitWithAck('chat:join', { room_id: room })
})

const call = (who: string, path: string, body?: unknown) => server.call(path, body, people[who]!.token)
async function say(who: string, body: string): Promise<string> {
  // The text doubles as client id, so one user can't send the same words twice to a room in a
  // test: the second would count as a repeat.
  const sent = { room_id: room, body, client_id: body }
  return (await sockets[who]!.emitWithAck('chat:send', sent)).message.id
}
const texts = async (who: string) =>
  (await call(who, `GET /chats/${room}/messages`)).body.messages.map((one: { body: string }) => one.body)
const later = (minutes: number) => server.door('POST /clock', { advance_ms: minutes * 60_000 })

test('own texts can be changed for a quarter of an hour and taken back for an hour', async () => {
  const id = await say('host', 'Helo')
  expect((await call('guest', `PUT /messages/${id}`, { body: 'Ha' })).body.error).toBe('not_sender')
  expect((await call('host', `PUT /messages/${id}`, { body: 'Hello' })).body).toMatchObject({ body: 'Hello' })
  expect(await texts('guest')).toEqual(['Hello'])
  // 16 minutes: past the limit for edits, well within that for deletion.
  await later(16)
  expect((await call('host', `PUT /messages/${id}`, { body: 'Hi' })).body.error).toBe('edit_window_closed')
  expect((await call('guest', `DELETE /messages/${id}?scope=everyone`)).body.error).toBe('not_sender')
  expect((await call('host', `DELETE /messages/${id}?scope=everyone`)).body).toMatchObject({ body: null })
  // Taking a message back is told as a change too, with a null body, so the guest hears one kind
  // of event twice.
  const told = heard.filter(([who, event]) => who === 'guest' && event === 'chat:message_updated')
  expect(told.map(([, , payload]) => payload)).toMatchObject([
    { id, body: 'Hello' },
    { id, body: null },
  ])
  const another = await say('host', 'Later')
  // One minute past the hour.
  await later(61)
  people.host = await server.signIn('host') // a token lasts an hour too
  const late = await call('host', `DELETE /messages/${another}?scope=everyone`)
  expect(late.body.error).toBe('delete_window_closed')
})

test('what somebody deletes for themself stays for the others', async () => {
  const id = await say('host', 'Hello')
  await call('guest', `DELETE /messages/${id}?scope=me`)
  expect(await texts('guest')).toEqual([])
  expect(await texts('host')).toEqual(['Hello'])
  const told = heard.filter(([, event]) => event === 'chat:message_deleted')
  // Comparing the whole list also shows that the host's socket heard nothing.
  expect(told).toEqual([['guest', 'chat:message_deleted', { room_id: room, message_ids: [id] }]])
})

test('the chat of two friends ends with their friendship, and is there again with it', async () => {
  await say('host', 'Hello')
  await call('host', `DELETE /friends/${people.guest!.user_id}`)
  await vi.waitFor(() => expect(heard).toContainEqual(['guest', 'chat_session_closed', { room_id: room }]))
  const refused = await sockets.guest!.emitWithAck('chat:join', { room_id: room })
  expect(refused.error).toBe('room_not_found')
  // The messages were never dropped and the room's id follows from the two users, so the renewed
  // friendship finds the old text.
  await server.door('POST /seed', { friends: [['host', 'guest']] })
  expect(await texts('guest')).toEqual(['Hello'])
})

test('after a block an activity has no chat for the two alone, and in a larger one neither is told of the other', async () => {
  const pair = ids.coffee!
  const seed = {
    users: [{ key: 'third' }],
    activities: [{ key: 'group', host: 'host', members: ['guest', 'third'] }],
  }
  // The larger room, where a third member stays between the two.
  const group = (await server.door('POST /seed', seed)).ids.group
  people.third = await server.signIn('third')
  await call('host', `POST /friends/${people.guest!.user_id}/block`)
  const closed = (who: string) =>
    heard.filter(([one, event]) => one === who && event === 'chat_session_closed').length
  // Two closings each, for the friends' chat and for coffee; the group has three members and stays
  // open.
  await vi.waitFor(() => expect([closed('host'), closed('guest')]).toEqual([2, 2])) // with the one of friends

  // Emptied so that the closing awaited at the end counts from zero.
  heard = []
  for (const [who, other] of [
    ['host', 'guest'],
    ['guest', 'host'],
  ] as const) {
    const refused = await sockets[who]!.emitWithAck('chat:join', { room_id: pair })
    expect(refused.error).toBe('room_not_found')
    // The closed room can't be joined, yet it is still listed as hidden.
    expect((await call(who, 'GET /chats/hidden')).body.rooms).toEqual([{ room_id: pair }])
    // The say helper writes to this variable, so from here on texts go to the group.
    room = group
    await say(who, 'Hello')
    expect((await call(other, 'GET /chats/unread')).body.room_ids).toEqual([])
  }
  // Both have written by now, and neither was notified of the other.
  expect(heard.filter(([, event]) => event === 'chat:notify')).toEqual([])
  // The third has no socket in this test, so the unread list is what shows that the messages
  // arrived.
  expect((await call('third', 'GET /chats/unread')).body.room_ids).toEqual([group])

  // This leaves only the two who are apart, which closes the group as well.
  await call('third', `POST /intents/${group}/leave`)
  await vi.waitFor(() => expect([closed('host'), closed('guest')]).toEqual([1, 1]))
})

test('a line that is lost comes back by itself, and only that one was cut', async () => {
  const ends: string[] = []
  for (const [who, socket] of Object.entries(sockets))
    socket.on('disconnect', why => ends.push(`${who}: ${why}`))
  // With lost the transport itself is cut. After an orderly disconnect by the server, a Socket.IO
  // client would not reconnect by itself.
  await server.door('POST /sockets/close', { user: 'guest', lost: true })
  // The full list has to match, so a cut of the host's line would show here.
  await vi.waitFor(() => expect(ends).toEqual(['guest: transport close']))
  await vi.waitFor(() => expect(sockets.guest!.connected).toBe(true))
})
