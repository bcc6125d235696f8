// @vitest-environment node
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { type TestServer, testServer } from '../testServer.ts'

const CAFE = { lat: 32.0021, lng: 34.7381 }
/**
 * Roughly 6 km from the café: too far to count as an arrival, yet well within the 100 km jump
 * limit, so moving between the two is accepted.
 */
const AWAY = { lat: 32.05, lng: 34.77 }
/**
 * The letters a, b and c are also hex digits, so 24 of them pass the token pattern.
 */
const TOKENS = { ann: 'a'.repeat(24), ben: 'b'.repeat(24), cat: 'c'.repeat(24) }
type Who = keyof typeof TOKENS

let server: TestServer
let room_id: string
let ids: Record<string, string>
const sockets = {} as Record<Who, Socket>
let heard: [who: string, event: string, payload: unknown][]

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  const seed = {
    users: Object.keys(TOKENS).map(key => ({ key })),
    activities: [{ key: 'walk', host: 'ann', members: ['ben'] }],
  }
  ids = (await server.door('POST /reset', { seed })).ids
  room_id = ids.walk!
  // The listeners below look up this variable at each event, so a test can assign a new array
  // halfway through and hear only what follows.
  heard = []
  for (const key of Object.keys(TOKENS) as Who[]) {
    const { token } = await server.signIn(key)
    const socket = io(server.url, { transports: ['websocket'], auth: { token }, forceNew: true })
    socket.onAny((event, payload) => heard.push([key, event, payload]))
    sockets[key] = socket
    // Waiting for each connection keeps early events from being missed.
    await new Promise<void>(resolve => socket.on('connect', resolve))
  }
})
afterEach(() => {
  for (const socket of Object.values(sockets)) socket.disconnect()
})

const send = (who: Who, event: string, payload: object) => sockets[who].emitWithAck(event, payload)
const snapshot = (who: Who) => send(who, 'location:snapshot', { room_id })
const near = (who: Who, ...others: Who[]) =>
  send(who, 'meetup:ble', {
    room_id,
    token: TOKENS[who],
    seen: others.map(other => ({ token: TOKENS[other], rssi: -60 })),
  })
/**
 * `Object(news)` lets the property be read even when an event came without a payload.
 */
const inRoom = () => heard.filter(([, , news]) => Object(news).room_id === room_id)
const events = (who: Who) => heard.filter(([key]) => key === who).map(([, event]) => event)

test('positions reach the others until they are old, and the first at the place is an arrival', async () => {
  await send('ben', 'location:update', AWAY)
  await send('ben', 'location:update', CAFE)
  await send('ben', 'location:update', CAFE)
  // Socket events arrive on their own time, hence the polling. The first position gives one
  // update, the second an update and the arrival, and the third just an update, because an arrival
  // is announced once.
  await expect
    .poll(() => events('ann'))
    .toEqual(['location:updated', 'location:updated', 'meetup:arrived', 'location:updated'])
  // Ben's own positions are not echoed to him, but his arrival is.
  expect(events('ben')).toEqual(['meetup:arrived'])
  expect(await snapshot('ann')).toMatchObject({
    ok: true,
    locations: [{ user_id: ids.ben, ...CAFE }],
    arrivals: { [ids.ben!]: expect.any(String) },
  })
  // Cat is not in this activity and gets the same error as for a room that does not exist.
  expect(await snapshot('cat')).toEqual({ ok: false, error: 'room_not_found' })
  // One second beyond the 90 seconds a position is kept.
  await server.door('POST /clock', { advance_ms: 91_000 })
  await expect.poll(() => events('ann')).toContain('location:removed')
  expect((await snapshot('ann')).locations).toEqual([])
})

test('after a block the two are not there for each other, and still there for everybody else', async () => {
  const seed = { activities: [{ key: 'run', host: 'ann', members: ['ben', 'cat'] }] }
  // Ann and Ben are now in two running activities, and their positions go to both. The helpers
  // follow `room_id`, and `inRoom` leaves out news of the first walk.
  room_id = (await server.door('POST /seed', seed)).ids.run
  const everyone: Who[] = ['ann', 'ben', 'cat']
  // Everybody needs a position before the block, or there would be nothing to take away.
  for (const who of everyone) await send(who, 'location:update', AWAY)
  const { token } = await server.signIn('ann')
  await server.call(`POST /friends/${ids.ben}/block`, undefined, token)
  await expect
    .poll(() => inRoom().filter(([, event]) => event === 'location:removed'))
    .toEqual([
      ['ann', 'location:removed', { room_id, user_id: ids.ben }],
      ['ben', 'location:removed', { room_id, user_id: ids.ann }],
    ])

  heard = []
  for (const who of everyone) await send(who, 'location:update', CAFE)
  // Ann and Ben each report both tokens, which would make them a met pair if they were not
  // blocked.
  for (const who of ['ann', 'ben'] as const) await near(who, 'ann', 'ben')
  const seenBy = async (who: Who) => {
    const { locations, arrivals, meet } = await snapshot(who)
    const located = locations.map(({ user_id }: { user_id: string }) => user_id).sort()
    expect(Object.keys(arrivals).sort()).toEqual(located)
    expect(meet).toBeUndefined()
    return located
  }
  // The blocked two each still see themselves and Cat, while Cat sees all three.
  expect(await seenBy('ann')).toEqual([ids.ann, ids.cat].sort())
  expect(await seenBy('ben')).toEqual([ids.ben, ids.cat].sort())
  expect(await seenBy('cat')).toHaveLength(3)
  const told = inRoom().filter(([, , news]) => Object(news).user_id === ids.ben)
  expect(new Set(told.map(([who]) => who))).toEqual(new Set(['ben', 'cat']))
})

test('a position that can not be true stays with its sender', async () => {
  // The mocked position is turned down before it is remembered, so the plain one after it has
  // nothing to be compared with. The third lies far more than 100 km away with hardly any time
  // passed.
  const refusals = [
    await send('ben', 'location:update', { ...AWAY, mocked: true }),
    await send('ben', 'location:update', AWAY),
    await send('ben', 'location:update', { lat: 48, lng: 2 }),
  ]
  expect(refusals.map(({ error }) => error)).toEqual([
    'mock_location_refused',
    undefined,
    'implausible_location',
  ])
  expect((await snapshot('ann')).locations).toMatchObject([AWAY])
})

test('two have met when each has heard the other, and not before', async () => {
  expect(await near('ann', 'ben')).toEqual({ ok: true })
  // Eleven seconds outlast the ten for which a sighting counts, so Ann has to hear Ben again
  // before the two have met.
  await server.door('POST /clock', { advance_ms: 11_000 })
  expect(await near('ben', 'ann')).toEqual({ ok: true }) // that was too long ago
  const meet = { met_count: 2, total: 2, complete: true, met: { [ids.ann!]: true, [ids.ben!]: true } }
  expect(await near('ann', 'ben')).toEqual({ ok: true, meet })
  // Ben reports nobody this time and still gets the meeting, because it is kept once made.
  expect(await near('ben')).toEqual({ ok: true, meet })
  await expect.poll(() => events('ben')).toContain('meetup:met')
})
