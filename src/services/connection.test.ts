import { setTimeout as realPause } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestServer, testServer } from '../../devserver/testServer'
import { writeLog } from '../platform/log'
import { activitiesApi, api, friendsApi, privacyApi } from './api'
import { setServerOverride } from './baseUrl'
import { request } from './client'
import { invalidateRecentGets } from './recentGets'
import type { SignInReply } from './records/account'
import { accessToken, setAuthSession } from './tokens'
import { postMultipart } from './uploads'

// The client against the development server, over real connections.

vi.mock('../platform/log')
vi.mock('./buildSettings', () => ({ buildSettings: { apiUrl: '', logLevel: 'trace', lab: '' } }))

let server: TestServer
let ids: Record<string, string>
let guest: SignInReply

beforeAll(async () => {
  server = await testServer()
  setServerOverride(server.url, null)
})
afterAll(() => server.close())

function hold({ user_id: userId, token, refresh_token: refreshToken }: SignInReply, minutesLeft: number) {
  setAuthSession({ userId, token, refreshToken, expiresAt: Date.now() + minutesLeft * 60_000 })
}

beforeEach(async () => {
  ids = (await server.door('POST /reset', {})).ids
  guest = await server.signIn('guest')
  hold(guest, 60)
  invalidateRecentGets()
})
afterEach(() => vi.useRealTimers())

const callsTo = async (path: string) => (await server.door(`GET /calls?path=${path}`)).calls

test('twenty calls with a token about to expire: one refresh, twenty answers', async () => {
  hold(guest, 1)
  const calls = Array.from({ length: 20 }, (_, n) => request('/api/v1/legal/status', { query: { n } }))
  expect(await Promise.all(calls)).toEqual(Array(20).fill({ accepted: true }))
  expect(await callsTo('/auth/refresh')).toHaveLength(1)
  expect(accessToken()).not.toBe(guest.token)
})

/** Lets the app's time run, once the server has begun to answer. */
async function waitOut(path: string, timeoutMs: number) {
  while ((await callsTo(path)).length === 0) await realPause(5)
  await realPause(50)
  await vi.advanceTimersByTimeAsync(timeoutMs)
}

const stallOnce = (on: string) => server.door('POST /faults', { on, cut: 'within' })
const fakeTimeouts = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

test.each([
  ['read', 'GET', 10_000, () => request('/api/v1/wishes')],
  ['change', 'POST', 30_000, () => request('/api/v1/wishes', { method: 'POST', body: {} })],
  ['upload', 'POST', 60_000, () => postMultipart('/api/v1/wishes', () => [['a', 'b']])],
])(
  'a %s whose reply stalls half-way ends with its time, and the next call works',
  async (_, method, ms, call) => {
    await stallOnce(`${method} /wishes`)
    fakeTimeouts()
    const outcome = expect(call()).rejects.toMatchObject({ status: 0, details: { failure: 'timeout' } })
    await waitOut('/wishes', ms)
    await outcome
    expect(await request('/api/v1/wishes')).toEqual({ wishes: [] })
  },
)

const LAKE = { name: 'Lake Park', lat: 31.9859, lng: 34.7592 }
test.each<[string, string, () => Promise<unknown>, object | null]>([
  [
    'a friend request',
    'POST /friends/*/signal',
    () => friendsApi.signal(ids.stranger!),
    { status: 'outgoing' },
  ],
  ['the end of a friendship', 'DELETE /friends/*', () => friendsApi.remove(ids.host!), null],
  [
    'a new group',
    'POST /friends/groups',
    () => friendsApi.createGroup('Chess', [ids.host!]),
    { name: 'Chess' },
  ],
  ['a switch', 'PUT /user/privacy', () => privacyApi.update({ suggest_me: false }), { suggest_me: false }],
  ['a cancellation', 'POST /intents/*/host/leave', () => api.leaveAsHost(ids.hike!), null],
  ['a host who steps down', 'POST /intents/*/host/leave', () => api.leaveAsHost(ids.coffee!), null],
  [
    'a suggestion',
    'POST /activities/*/suggest-change',
    () => activitiesApi.suggestChange(ids.coffee!, { destination: LAKE }),
    null,
  ],
])('%s whose reply gets lost is made once more, and told as done', async (_, on, call, expected) => {
  if (on.startsWith('POST /intents')) hold(await server.signIn('host'), 60)
  await server.door('POST /faults', { on, cut: 'after' })
  const reply = await call()
  if (expected) expect(reply).toMatchObject(expected)
  else expect(reply).toBeNull()
  const { calls } = await server.door('GET /calls')
  expect(calls.filter((logged: { on: string }) => logged.on === on)).toHaveLength(2)
})

test('a group that has the name already, and other members, is not taken for the new one', async () => {
  await server.door('POST /seed', { friends: [['guest', 'stranger']] })
  await friendsApi.createGroup('Chess', [ids.host!])
  await expect(friendsApi.createGroup('Chess', [ids.stranger!])).rejects.toThrow('friend_group_exists')
})

test('a refresh that stalls holds up the calls of the session for ten seconds, not for ever', async () => {
  hold(guest, 1)
  await stallOnce('POST /auth/refresh')
  fakeTimeouts()
  const call = request('/api/v1/wishes')
  await waitOut('/auth/refresh', 10_000)
  expect(await call).toEqual({ wishes: [] })
})

test('a full log tells neither who somebody is, nor where, nor what was written', async () => {
  hold(guest, 1)
  vi.mocked(writeLog).mockClear()
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString()
  const here = { lat: 32.0013703, lng: 34.7327201, day_from: new Date().toISOString(), day_to: tomorrow }
  const post = (path: string, body: unknown) => request(path, { method: 'POST', body })
  await post('/api/v1/auth/email/request-otp', { email: 'guest@dev.test', locale: 'en' })
  await request('/api/v1/intents/nearby', { query: { ...here, origin: 'device', radius_m: 20_000 } })
  await request('/api/v1/places/search', { query: { q: 'Lake', lang: 'en' } })
  await request(`/api/v1/chats/${ids.coffee}/messages`)
  const qr = await request<{ code: string }>(`/api/v1/intents/${ids.coffee}/qr`)
  await request(`/api/v1/share/${qr.code}`, { anonymous: true })
  await request('/api/v1/activities/me')
  await request('/api/v1/profiles/me')
  await post('/api/v1/friends/groups', { name: 'Hiking people', member_ids: [ids.host] })
  await post('/api/v1/feedback/ideas', { body: 'My map is empty' })

  const logged = JSON.stringify(vi.mocked(writeLog).mock.calls)
  const written = [
    'Noa',
    'Daniel',
    'Cohen',
    'scarf',
    'quiet hour',
    'Hiking',
    'Lake',
    'My map',
    'dev.test',
    'guest@',
  ]
  const secret = [guest.token, guest.refresh_token, accessToken(), qr.code, '32.0', '34.7']
  expect([...written, ...secret].filter(text => logged.includes(String(text)))).toEqual([])
  expect(logged).toContain(ids.coffee)
})
