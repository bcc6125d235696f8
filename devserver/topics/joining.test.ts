// @vitest-environment node
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import type { SignInReply } from '../../src/services/records/account'
import { type TestServer, testServer } from '../testServer.ts'

let server: TestServer
let ids: Record<string, string>
const people: Record<string, SignInReply> = {}
const sockets: Socket[] = []
let heard: [who: string, event: string, payload: unknown][]

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
afterEach(() => {
  // splice empties the list as it hands the sockets over, so the next test starts its own at index
  // 0.
  for (const socket of sockets.splice(0)) socket.disconnect()
})
beforeEach(async () => {
  const keys = ['ann', 'ben', 'cat', 'dan']
  // walk has room for ann and two more; ben and dan are the one pair of friends at the start.
  const seed = {
    users: keys.map(key => ({ key })),
    friends: [['ben', 'dan']],
    activities: [{ key: 'walk', host: 'ann', start_minutes: 30, draft: { max_participants: 3 } }],
  }
  ids = (await server.door('POST /reset', { seed })).ids
  heard = []
  // Signed in one after the other, so the sockets lie in the order of keys: ben's is sockets[1],
  // dan's sockets[3].
  for (const key of keys) {
    people[key] = await server.signIn(key)
    const socket = io(server.url, {
      transports: ['websocket'],
      auth: { token: people[key].token },
      forceNew: true,
    })
    socket.onAny((event, payload) => heard.push([key, event, payload]))
    sockets.push(socket)
    // Without the wait, events sent early in a test could be missed.
    await new Promise<void>(resolve => socket.on('connect', resolve))
  }
})

const as = (who: string, call: string, body?: unknown) => server.call(call, body, people[who]!.token)
const events = (who: string) => heard.filter(([key]) => key === who).map(([, event]) => event)
/** Events come in order, so what was sent before this one has arrived with it. */
async function settled(who: string): Promise<string[]> {
  await server.door('POST /events', { to: who, event: 'system:notice' })
  await expect.poll(() => events(who)).toContain('system:notice')
  return events(who)
}
/**
 * Asks to join and lets ann accept, so it suits activities she hosts. Somebody who already waits
 * can go through it again, as ben does in the test on exact points. The reply is the one to ann's
 * answer, not to the request.
 */
async function join(who: string, activity = ids.walk) {
  const request = await as(who, `POST /intents/${activity}/join`, {})
  const host = people.ann!.token
  const answer = { request_id: request.body.id, action: 'accept' }
  return server.call(`POST /intents/${activity}/respond`, answer, host)
}

/**
 * minutes counts from now to the start, and more goes last so that it overrides any field above.
 */
const draft = (minutes: number, more: object = {}) => ({
  activity_type: 'coffee',
  destination: { name: 'Harbour Café', lat: 32.0021, lng: 34.7381 },
  travel_mode: 'walking',
  target_gender: 'all',
  lat: 32.0013703,
  lng: 34.7327201,
  ttl_minutes: 60,
  max_participants: 2,
  scheduled_at: new Date(Date.now() + minutes * 60_000).toISOString(),
  ...more,
})

/**
 * Values are strings as they go into a query. The window is the next 24 hours and the radius 20
 * km, wide enough for the activities made here.
 */
function nearby(who: string, more: Record<string, string> = {}) {
  const now = Date.now()
  const query = new URLSearchParams({
    lat: '32',
    lng: '34.73',
    radius_m: '20000',
    day_from: new Date(now).toISOString(),
    day_to: new Date(now + 86_400_000).toISOString(),
    ...more,
  })
  return as(who, `GET /intents/nearby?${query}`)
}

// dan asks first but gets no answer: ben and cat take the two places beside ann, and his request
// turns from pending to full.
test('asked, accepted, full: everybody hears what concerns them', async () => {
  await as('dan', `POST /intents/${ids.walk}/join`, {})
  expect((await join('ben')).body).toMatchObject({ status: 'accepted' })
  expect((await as('dan', 'GET /join-requests')).body.outgoing[0].status).toBe('pending')
  await join('cat')
  expect((await as('dan', 'GET /join-requests')).body.outgoing[0].status).toBe('full')
  expect(await settled('ann')).toContain('join_request:new')
  expect(await settled('ben')).toContain('group:member_joined')
  // Asking again as a member returns the place already held instead of a new pending request.
  const again = await as('ben', `POST /intents/${ids.walk}/join`, {})
  expect(again.body.status).toBe('accepted')
})

test('a free place is offered to the first who waits', async () => {
  await join('ben')
  await join('cat')
  // A full activity refuses a plain request; waitlist: true asks for a place in the queue.
  expect((await as('dan', `POST /intents/${ids.walk}/join`, {})).body.error).toBe('intent_full')
  const waiting = await as('dan', `POST /intents/${ids.walk}/join`, { waitlist: true })
  expect(waiting.body).toEqual({ position: 1 })
  await as('cat', `POST /intents/${ids.walk}/leave`, {})
  expect(await settled('dan')).toContain('waitlist:seat_open')
  // Once the seat is offered, dan no longer counts as waiting.
  expect((await as('dan', `GET /intents/${ids.walk}/waitlist`)).body).toEqual({ waitlisted: false })
})

test('one plan at a time, unless the other one is given up', async () => {
  await join('ben')
  // walk starts in 30 minutes and the new plan in 45, so the two overlap.
  const refused = await as('ben', 'POST /intents', draft(45))
  expect(refused.body).toMatchObject({
    error: 'activity_time_overlap',
    details: { conflict: { id: ids.walk, role: 'member' } },
  })
  // Naming the conflict gives up the place in walk, which the empty participants below confirm.
  const created = await as('ben', 'POST /intents', draft(45, { replace_conflict_ids: [ids.walk] }))
  expect(created.status).toBe(200)
  expect((await as('ann', 'GET /activities/me')).body.created[0].participants).toEqual([])
  // an own activity that nobody joined gives way by itself, once the user is let in elsewhere
  expect((await as('ben', `GET /intents/${ids.walk}/join-preview`)).body.offers_to_cancel).toHaveLength(1)
  await join('ben')
  expect(await settled('ben')).toContain('intent:auto_cancelled')
  expect((await as('ben', 'GET /activities/me')).body.created).toEqual([])
})

test('a swap that a limit refuses leaves the old place', async () => {
  await join('ben')
  // Five open requests by ben, a to e, bring him to the limit of the day; wanted would be one
  // more.
  const asked = { host: 'cat', start_minutes: 30, pending: ['ben'] }
  const { ids: others } = await server.door('POST /seed', {
    activities: [
      ...['a', 'b', 'c', 'd', 'e'].map(key => ({ key, ...asked })),
      { key: 'wanted', host: 'cat', start_minutes: 30 },
    ],
  })
  const swap = () => as('ben', `POST /intents/${others.wanted}/join`, { replace_conflict_ids: [ids.walk] })
  const joined = async () => (await as('ben', 'GET /activities/me')).body.joined.length
  // The array is filled from left to right, so joined counts after the swap was tried. It is still
  // 1: the refused swap hasn't cost ben his place in walk.
  expect([(await swap()).body.error, await joined()]).toEqual(['activity_daily_limit', 1])
  await as('ben', `POST /intents/${others.a}/leave`, {})
  // With one request withdrawn the swap goes through. joined falls to 0 because walk is given up
  // at once while wanted is still pending.
  expect([(await swap()).body.status, await joined()]).toEqual(['pending', 0])
})

test('whoever left and asks again waits for the host again', async () => {
  const status = async () => (await as('ben', `GET /intents/${ids.walk}/preview`)).body.activity.viewer_status
  await as('ben', `POST /intents/${ids.walk}/join`, {})
  await as('ben', `POST /intents/${ids.walk}/leave`, {})
  expect(await status()).toBe('none')
  await as('ben', `POST /intents/${ids.walk}/join`, {})
  expect(await status()).toBe('pending')
})

test('a host steps down: the members are asked in turn, ten minutes each', async () => {
  await join('ben')
  await join('cat')
  await as('ann', `POST /intents/${ids.walk}/host/leave`)
  const offers = async (who: string) => (await as(who, 'GET /intents/host-offers/mine')).body.offers.length
  expect([await offers('ben'), await offers('cat')]).toEqual([1, 0])
  // 600,000 ms is the full time to answer, so ben's silence passes the offer on to cat.
  await server.door('POST /clock', { advance_ms: 600_000 })
  expect([await offers('ben'), await offers('cat')]).toEqual([0, 1])
  const answer = await as('cat', `POST /intents/${ids.walk}/host/offer/respond`, { accept: true })
  expect(answer.body).toEqual({ outcome: 'transferred' })
  expect(await settled('ann')).toContain('intent:host_changed')
  expect((await as('ann', 'GET /activities/me')).body).toMatchObject({ created: [], joined: [] })
  // ben's accepted request now names cat as owner. The list has exactly one entry, so cat's own
  // request is gone with the change of host.
  const { incoming } = (await as('cat', 'GET /join-requests')).body
  expect(incoming).toMatchObject([{ owner: { id: ids.cat }, requester: { id: ids.ben }, status: 'accepted' }])
})

test('whoever is asked to take over and leaves is out of the question, and without members it is over', async () => {
  await join('ben')
  await join('cat')
  await as('ann', `POST /intents/${ids.walk}/host/leave`)
  // No clock step here: leaving passes the offer on right away.
  await as('ben', `POST /intents/${ids.walk}/leave`, {})
  expect((await as('cat', 'GET /intents/host-offers/mine')).body.offers).toHaveLength(1)
  await as('cat', `POST /intents/${ids.walk}/leave`, {})
  expect((await as('cat', 'GET /intents/host-offers/mine')).body.offers).toEqual([])
  expect((await as('ann', 'GET /activities/me')).body.created).toEqual([])
  expect(await settled('ann')).toContain('meetup:ended')
})

// Both directions of a block count: ben blocks the host before the offer and is skipped, ann
// blocks cat during it and the offer is withdrawn. With nobody left to ask, the activity ends.
test('nobody is asked to take over from a host from whom a block parts them', async () => {
  const offers = async (who: string) => (await as(who, 'GET /intents/host-offers/mine')).body.offers.length
  await join('ben')
  await join('cat')
  await as('ben', `POST /friends/${ids.ann}/block`)
  await as('ann', `POST /intents/${ids.walk}/host/leave`)
  expect([await offers('ben'), await offers('cat')]).toEqual([0, 1])
  await as('ann', `POST /friends/${ids.cat}/block`) // while cat is being asked, and nobody else is left
  expect((await as('ann', 'GET /activities/me')).body.created).toEqual([])
  expect(await settled('cat')).toContain('meetup:ended')
  expect(await settled('ben')).not.toContain('intent:host_offer')
})

// ben still hears of the end after the block, but gets no offer to take over.
test('a host whose only guest is blocked cancels by leaving, and the guest hears of it', async () => {
  await join('ben')
  await as('ann', `POST /friends/${ids.ben}/block`)
  await as('ann', `POST /intents/${ids.walk}/host/leave`)
  expect((await as('ann', 'GET /activities/me')).body.created).toEqual([])
  const told = await settled('ben')
  expect(told).toContain('meetup:ended')
  expect(told).not.toContain('intent:host_offer')
})

test('whoever reports and blocks the host of a live meetup isn’t asked to take over from them', async () => {
  await join('ben')
  await join('cat')
  // walk starts after 30 minutes, so 31 put the clock one minute into it.
  await server.door('POST /clock', { advance_ms: 31 * 60_000 })
  const report = { reason: 'harassment', block: true }
  const { body } = await as('ben', `POST /users/${ids.ann}/report`, report)
  expect(body).toEqual({ blocked: true, live_meetup: true })
  // The block comes with the report, and the offer goes to cat although ann made no call to step
  // down.
  expect(await settled('ben')).not.toContain('intent:host_offer')
  expect(await settled('cat')).toContain('intent:host_offer')
})

test('what is cancelled while somebody is asked to take over can be taken over no more', async () => {
  await join('ben')
  await as('ann', `POST /intents/${ids.walk}/host/leave`)
  // Offers for an activity that is over are filtered out, so answering finds none and gets
  // intent_not_found.
  await as('ann', `DELETE /intents/${ids.walk}`)
  expect((await as('ben', 'GET /intents/host-offers/mine')).body.offers).toEqual([])
  const { body } = await as('ben', `POST /intents/${ids.walk}/host/offer/respond`, { accept: true })
  expect(body.error).toBe('intent_not_found')
})

test('nobody but the host sees what waits for its review', async () => {
  const { body } = await as('ann', 'POST /intents', draft(200, { max_participants: 5 }))
  expect(body.moderation.status).toBe('pending_review')
  const seen = async () => (await nearby('ben')).body.intents.map((one: { id: string }) => one.id)
  // ben gets walk alone while the new one is pending; approval through the door adds it, and
  // blocking ann hides both.
  expect(await seen()).toEqual([ids.walk])
  await server.door(`PATCH /activities/${body.id}`, { moderation: 'approved' })
  expect(await seen()).toEqual([ids.walk, body.id])
  expect(await settled('ann')).toContain('app:notice')
  await as('ben', `POST /friends/${ids.ann}/block`)
  expect(await seen()).toEqual([])
})

test('only who is in an activity learns its exact point, and no distance gives it away', async () => {
  await as('ann', `PATCH /intents/${ids.walk}`, { destination: null })
  // Others get three decimals: 32.0013703 becomes 32.001 and 34.7327201 becomes 34.733.
  const [exact, rounded] = [
    { lat: 32.0013703, lng: 34.7327201 },
    { lat: 32.001, lng: 34.733 },
  ]
  // Asked from the rounded point itself. An outsider gets distance 0, measured to that same point;
  // 49 would hint at the exact one, and ben sees it once he is in.
  const listed = async (who: string) =>
    (await nearby(who, { lat: '32.001', lng: '34.733' })).body.intents[0] as object
  const read = async (who: string) => (await as(who, `GET /intents/${ids.walk}`)).body
  const requested = async () => (await as('ben', 'GET /activities/me')).body.requested
  expect([await listed('ann'), await read('ann')]).toMatchObject([exact, exact])
  expect([await listed('ben'), await read('ben')]).toMatchObject([{ ...rounded, distance_m: 0 }, rounded])
  await as('ben', `POST /intents/${ids.walk}/join`, {})
  // Waiting for an answer isn't enough to see the exact point.
  expect(await requested()).toMatchObject([rounded])
  await join('ben')
  expect([await listed('ben'), await read('ben')]).toMatchObject([{ ...exact, distance_m: 49 }, exact])
  expect((await as('ben', 'GET /activities/me')).body.joined).toMatchObject([exact])

  await as('cat', 'POST /wishes', { activity_type: 'coffee', duration: '1h', audience: 'self', ...rounded })
  await as('dan', 'POST /intents', draft(60, { max_participants: 3 }))
  expect(await settled('cat')).toContain('wish:matched')
  // cat's wish lies at the rounded point and dan's activity at the exact one, 49 m off, yet the
  // event says 0.
  expect(heard).toContainEqual(['cat', 'wish:matched', expect.objectContaining({ distance_m: 0 })])
})

test('who asks for the demand from many places learns the square kilometre of a wish, and no more', async () => {
  const at = { lat: 32.00496, lng: 34.73 } // 32.005 to others, and so 32.01
  await as('cat', 'POST /wishes', { activity_type: 'coffee', duration: '1h', audience: 'public', ...at })
  const demand = async (lat: number) =>
    (await as('ben', `GET /wishes/demand?lat=${lat}&lng=34.73`)).body.counts
  // From 32.01 the first place is 0.179 degrees off, about 19.9 km, and the second 0.181, about
  // 20.1 km; the edge lies between them. Measured from the true 32.00496 the first would be about
  // 20.5 km away and past the edge, so its count shows that the rounded point is used.
  expect(await demand(32.189)).toEqual([{ activity_type: 'coffee', count: 1 }])
  expect(await demand(32.191)).toEqual([])
})

test('nobody chooses an audience by the group of somebody else', async () => {
  const [group] = Object.values(
    (await server.door('POST /seed', { groups: [{ key: 'g', owner: 'ben', name: 'Us', members: ['dan'] }] }))
      .ids as Record<string, string>,
  )
  const wish = { activity_type: 'coffee', duration: '1h', audience: 'friends', lat: 32, lng: 34.73 }
  // Three ways to name a group: a search, a wish and an activity.
  const tries = async (who: string) => [
    (await nearby(who, { friend_group: group! })).body.error,
    (await as(who, 'POST /wishes', { ...wish, group_id: group })).body.error,
    (await as(who, 'POST /intents', draft(60, { visibility: 'friends', visible_group_ids: [group] }))).body
      .error,
  ]
  // dan belongs to the group and is still refused, as choosing an audience takes the owner.
  // undefined for ben means that no error came back.
  expect(await tries('dan')).toEqual(Array(3).fill('friend_group_not_found'))
  expect(await tries('ben')).toEqual(Array(3).fill(undefined))
})

test('who is no friend any more, or blocked, is in no group of the other’s and sees nothing opened for one', async () => {
  // dan is a friend of cat and ben but not of ann, so he comes into her group through cat.
  await server.door('POST /seed', {
    friends: [
      ['ann', 'ben'],
      ['ann', 'cat'],
      ['cat', 'dan'],
    ],
  })
  const make = async (who: string, name: string, members: string[]) =>
    (await as(who, 'POST /friends/groups', { name, member_ids: members.map(key => ids[key]) })).body.id
  const walkers = await make('ann', 'Walkers', ['ben', 'cat'])
  await as('ann', `POST /friends/groups/${walkers}/share`, { confirm: 'MAKE_GROUP_INTERNAL' })
  await as('cat', `POST /friends/groups/${walkers}/members`, { friend_id: ids.dan })
  // Bakers shows that a group without ben and dan is left alone; Ann alone has a single member and
  // goes when ann is taken out.
  await make('ann', 'Bakers', ['cat'])
  await make('ben', 'Ann alone', ['ann'])
  const audience = { visibility: 'friends', visible_group_ids: [walkers] }
  const { id } = (await as('ann', 'POST /intents', draft(200, audience))).body
  const see = async (who: string) => (await as(who, `GET /intents/${id}`)).status
  expect([await see('ben'), await see('cat'), await see('dan')]).toEqual([200, 200, 200])

  // ben loses sight by ending the friendship, dan by a block that he lifts again; his membership
  // was removed with the block and isn't restored.
  await as('ben', `DELETE /friends/${ids.ann}`)
  await as('dan', `POST /friends/${ids.ann}/block`)
  await as('dan', `DELETE /friends/${ids.ann}/block`) // brings nothing back
  expect([await see('ben'), await see('cat'), await see('dan')]).toEqual([404, 200, 404])
  const groups = async (who: string) => (await as(who, 'GET /friends/groups')).body.groups
  expect(await groups('ann')).toMatchObject([{ id: walkers, member_ids: [ids.cat] }, { name: 'Bakers' }])
  expect(await groups('ben')).toEqual([])
})

test('messages mark a chat unread until it is read, and bring back a hidden one', async () => {
  const { room_id } = (await as('ben', 'POST /dms', { friend_id: ids.dan })).body
  const [ben, dan] = [sockets[1]!, sockets[3]!]
  const text = { room_id, body: 'Hello', client_id: 'c1' }
  const sent = await ben.emitWithAck('chat:send', text)
  // The same client_id gives the same reply, and dan is notified once: a repeated send isn't a
  // second message.
  expect(await ben.emitWithAck('chat:send', text)).toEqual(sent)
  const unread = async () => (await as('dan', 'GET /chats/unread')).body.room_ids
  expect(await unread()).toEqual([room_id])
  expect((await settled('dan')).filter(event => event === 'chat:notify')).toHaveLength(1)
  const joined = await dan.emitWithAck('chat:join', { room_id })
  expect(joined).toMatchObject({ ok: true, room: { kind: 'direct' }, messages: [{ body: 'Hello' }] })
  // A receipt is sent without waiting for a reply, so the unread list is polled.
  dan.emit('chat:receipt', { room_id, read_up_to: sent.message.created_at })
  await expect.poll(unread).toEqual([])
  // scope=me empties the chat on dan's side. The next message brings it back, but just with what
  // came after: one message, not two.
  await as('dan', `DELETE /chats/${room_id}?scope=me`)
  expect((await as('dan', 'GET /dms')).body.chats).toEqual([])
  await ben.emitWithAck('chat:send', { ...text, client_id: 'c2', body: 'Still there?' })
  expect((await as('dan', 'GET /dms')).body.chats).toMatchObject([{ last_message: { body: 'Still there?' } }])
  expect((await as('dan', `GET /chats/${room_id}/messages`)).body.messages).toHaveLength(1)
  await as('ben', `DELETE /friends/${ids.dan}`)
  // Ending the friendship closes the room for ben too: even the repeat of an earlier message gets
  // room_not_found.
  expect(await ben.emitWithAck('chat:send', text)).toEqual({ ok: false, error: 'room_not_found' })
})

test('a new time: whoever has other plans then is asked first', async () => {
  await join('ben')
  await join('cat')
  // Minutes 300 to 360 belong to ben's own plan; walk moves to 310 to 370 and collides with it.
  await as('ben', 'POST /intents', draft(300))
  const scheduled_at = new Date(Date.now() + 310 * 60_000).toISOString()
  const suggestion = { scheduled_at, ttl_minutes: 60 }
  await as('cat', `POST /activities/${ids.walk}/suggest-change`, suggestion)
  const twice = await as('cat', `POST /activities/${ids.walk}/suggest-change`, suggestion)
  expect(twice.body.error).toBe('suggestion_pending')
  const [pending] = (await as('ann', 'GET /activities/me')).body.suggestions_pending
  const respond = `POST /activities/${ids.walk}/suggestions/${pending.id}/respond`
  const answer = await as('ann', respond, { action: 'approve' })
  // Just ben has to decide; cat suggested the time and has nothing else then.
  expect(answer.body).toEqual({ edit: { participants: { pending_decision: 1 } } })
  expect(await settled('cat')).toContain('intent:updated')
  const mine = (await as('ben', 'GET /activities/me')).body
  expect(mine.reschedule_pending).toMatchObject([{ intent_id: ids.walk, conflicts: [{ role: 'owner' }] }])
  // Accepting gives up his own activity, and he stays in walk with its new start.
  await as('ben', `POST /intents/${ids.walk}/reschedule/respond`, { action: 'accept' })
  expect((await as('ben', 'GET /activities/me')).body).toMatchObject({
    created: [],
    joined: [{ id: ids.walk, starts_at: scheduled_at }],
    reschedule_pending: [],
  })
})
