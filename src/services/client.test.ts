import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { initI18n, t } from '../i18n/i18n'
import { HttpFailure, type HttpRequest } from '../platform/http'
import { writeLog } from '../platform/log'
import { showError, subscribePopups } from '../ui/popups'
import { activityQrApi, api, friendsApi, joinApi, privacyApi, profileApi } from './api'
import { ApiError, onChange, request } from './client'
import { errorMessage } from './errorMessage'
import { probeNow, setProbeBase } from './reachability'
import { invalidateRecentGets, RecentGets } from './recentGets'
import { heldReply, isRefresh, reply, serve, tokenOf } from './scriptedServer'
import { onRegionBlocked, onTermsRequired, onUpdateRequired } from './signals'
import {
  accessToken,
  refreshSession,
  setAuthSession,
  setTokensRefreshedHandler,
  setUnauthorizedHandler,
} from './tokens'
import { postMultipart } from './uploads'
import { onSupportRequested } from './wellbeing'

vi.mock('../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../platform/log')

const MINUTE_MS = 60_000
const signOut = vi.fn(() => setAuthSession(null))

function signIn(userId: string, { token = `${userId}-1`, minutesLeft = 60, canRenew = true } = {}) {
  const expiresAt = Date.now() + minutesLeft * MINUTE_MS
  setAuthSession({ userId, token, expiresAt, refreshToken: canRenew ? `${token}-refresh` : null })
}

const renewed = (token: string) => reply(200, { token, expires_in: 3600, refresh_token: `${token}-refresh` })
const unauthorized = reply(401, { error: 'unauthorized' })

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.clearAllMocks()
  invalidateRecentGets()
  setAuthSession(null)
  setUnauthorizedHandler(signOut)
  setTokensRefreshedHandler(null)
})
afterEach(() => vi.useRealTimers())

// Shared and kept reads

test('identical reads share one request, and nobody can change what another one got', async () => {
  const requests = serve(() => reply(200, { friends: [{ name: 'Noa' }] }))
  type Reply = { friends: { name: string }[] }
  const read = () => request<Reply>('/api/v1/friends', { query: { ids: undefined } })
  const [first, second] = await Promise.all([read(), read()])
  first.friends[0]!.name = 'changed'
  expect(second.friends).toEqual([{ name: 'Noa' }])

  vi.advanceTimersByTime(9_999)
  expect(await request('/api/v1/friends')).toEqual({ friends: [{ name: 'Noa' }] })
  expect(requests).toHaveLength(1)
  vi.advanceTimersByTime(1)
  await read()
  expect(requests).toHaveLength(2)
})

test('what the server says with null is as if it had not said it, but for a place that a suggestion takes away', async () => {
  const mine = {
    requested: null,
    joined: [{ lat: null, owner: { display_name: null } }],
    route: [1, null],
    suggestions_pending: [{ previous: { destination: null }, proposal: { destination: null } }],
  }
  serve(({ method }) => (method === 'GET' ? reply(200, mine) : reply(409, { error: 'taken', details: mine })))
  const expected = {
    joined: [{ owner: {} }],
    route: [1, null],
    suggestions_pending: [{ previous: {}, proposal: { destination: null } }],
  }
  expect(await request('/api/v1/activities/mine')).toEqual(expected)
  expect(await request('/api/v1/activities/mine')).toEqual(expected) // the kept copy
  const refused = request('/api/v1/activities/mine', { method: 'POST' })
  await expect(refused).rejects.toMatchObject({ details: { requested: undefined } })
  const { requested = [] } = await request<{ requested?: [] }>('/api/v1/activities/mine')
  expect(requested).toEqual([])
})

test('a failed read is not kept, a read without a body is', async () => {
  let status = 500
  const requests = serve(() => reply(status))
  await expect(request('/api/v1/wishes')).rejects.toThrow('500 unknown_error')
  status = 204
  expect(await request('/api/v1/wishes')).toBeNull()
  expect(await request('/api/v1/wishes')).toBeNull()
  expect(requests).toHaveLength(2)
})

test.each([
  ['a change', () => request('/api/v1/wishes', { method: 'POST', body: {} })],
  ['an upload', () => postMultipart('/api/v1/profiles/me/avatar', () => [])],
  ['a refused change', () => request('/api/v1/refused', { method: 'DELETE' }).catch(() => undefined)],
  ['a pull to refresh or an event of the server', async () => invalidateRecentGets()],
])('a read from before %s is neither joined nor kept', async (_, change) => {
  const old = heldReply()
  let reads = 0
  serve(({ method, url }) => {
    if (method !== 'GET') return reply(url.endsWith('refused') ? 409 : 200)
    reads += 1
    return reads === 1 ? old.promise : reply(200, 'new')
  })
  const early = request('/api/v1/wishes')
  await vi.waitFor(() => expect(reads).toBe(1))
  await change()
  expect(await request('/api/v1/wishes')).toBe('new')
  old.arrive(reply(200, 'old'))
  expect(await early).toBe('old')
  expect(await request('/api/v1/wishes')).toBe('new')
})

test('a read that was answered during a change is not kept after it', async () => {
  const change = heldReply()
  let wishes = 'old'
  serve(({ method }) => (method === 'GET' ? reply(200, wishes) : change.promise))
  const changing = request('/api/v1/wishes', { method: 'POST', body: {} })
  expect(await request('/api/v1/wishes')).toBe('old')
  wishes = 'new'
  change.arrive(reply(200))
  await changing
  expect(await request('/api/v1/wishes')).toBe('new')
})

test('only the newest reads are kept, and not for longer when the clock is set back', () => {
  const recent = new RecentGets(10_000, 2)
  for (const key of ['a', 'b', 'a', 'c']) recent.set(key, key, 50_000)
  expect([recent.get('a', 50_000), recent.get('b', 50_000), recent.get('c', 50_000)]).toEqual([
    'a',
    undefined,
    'c',
  ])
  expect(recent.get('c', 1_000)).toBeUndefined()
})

test.each([
  ['that made friends', reply(200, { status: 'friends' }), 1],
  ['that only asks', reply(200, { status: 'outgoing' }), 0],
  ['whose answer may have been lost', reply(500), 1],
])('a signal %s tells the screens as much', async (_, answer, times) => {
  serve(() => answer)
  const changed = vi.fn()
  const stop = onChange(changed)
  await friendsApi.signal('ben').catch(() => undefined)
  stop()
  expect(changed.mock.calls).toEqual(Array(times).fill(['friends']))
})

// Sessions

test('twenty calls with a token about to expire: one refresh, twenty answers', async () => {
  signIn('noa', { minutesLeft: 2 })
  const requests = serve(call => (isRefresh(call) ? renewed('noa-2') : reply(200, tokenOf(call))))
  const answers = await Promise.all(
    Array.from({ length: 20 }, (_, n) => request(`/api/v1/chats/${n}/settings`)),
  )
  expect(answers).toEqual(Array(20).fill('noa-2'))
  expect(requests.filter(isRefresh)).toHaveLength(1)
  expect(requests).toHaveLength(21)
})

test('five refused calls: one refresh, five repeats', async () => {
  signIn('noa')
  const requests = serve(call => {
    if (isRefresh(call)) return renewed('noa-2')
    return tokenOf(call) === 'noa-2' ? reply(200, 'ok') : unauthorized
  })
  const answers = await Promise.all(
    [1, 2, 3, 4, 5].map(n => request(`/api/v1/chats/${n}`, { method: 'DELETE' })),
  )
  expect(answers).toEqual(Array(5).fill('ok'))
  expect(requests.filter(isRefresh)).toHaveLength(1)
  expect(requests).toHaveLength(11)
})

test('a refused refresh signs out once, and no call goes out after it', async () => {
  signIn('noa', { minutesLeft: 0 })
  const requests = serve(() => reply(401, { error: 'refresh_reused' }))
  const calls = Array.from({ length: 20 }, (_, n) => request(`/api/v1/chats/${n}/settings`))
  const outcomes = await Promise.allSettled(calls)
  expect(outcomes.every(outcome => outcome.status === 'rejected' && outcome.reason.status === 401)).toBe(true)
  expect(signOut).toHaveBeenCalledOnce()
  expect(requests).toHaveLength(1)
})

test.each([
  ['a step-up code', 401, { error: 'step_up_invalid' }, {}],
  ['a call with a bearer of its own', 401, { error: 'unauthorized' }, { bearer: 'appeal' }],
  ['an anonymous call', 401, { error: 'unauthorized' }, { anonymous: true }],
])('%s that is refused never touches the session', async (_, status, body, options) => {
  signIn('noa')
  const requests = serve(() => reply(status, body))
  await expect(request('/api/v1/users/me/step-up/verify', { method: 'POST', ...options })).rejects.toThrow()
  expect(requests).toHaveLength(1)
  expect(signOut).not.toHaveBeenCalled()
})

test('a repeat that is refused again signs out', async () => {
  signIn('noa')
  serve(call => (isRefresh(call) ? renewed('noa-2') : unauthorized))
  await expect(request('/api/v1/friends')).rejects.toMatchObject({ status: 401 })
  expect(signOut).toHaveBeenCalledOnce()
})

test.each([
  ['refused', unauthorized],
  ['refused for new terms', reply(403, { error: 'tos_update_required' })],
])(
  'a call that was %s is not repeated as the next user, nor does it sign that one out',
  async (_, answer) => {
    signIn('noa')
    const refusal = heldReply()
    const requests = serve(() => refusal.promise)
    const call = request('/api/v1/chats/1', { method: 'DELETE' })
    await vi.waitFor(() => expect(requests).toHaveLength(1))
    setAuthSession(null)
    signIn('dan', { canRenew: false })
    refusal.arrive(answer)
    await expect(call).rejects.toMatchObject({ status: answer.status })
    expect(requests).toHaveLength(1)
    expect(accessToken()).toBe('dan-1')
  },
)

test('a call that waited for a refresh does not go out as the next user, who waits for nothing', async () => {
  signIn('noa', { minutesLeft: 0 })
  const refresh = heldReply()
  const requests = serve(call => {
    if (!isRefresh(call)) return reply(200, tokenOf(call))
    return String(call.body).includes('noa') ? refresh.promise : renewed('dan-2')
  })
  const call = request('/api/v1/chats/1', { method: 'DELETE' })
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  setAuthSession(null)
  signIn('dan', { minutesLeft: 0 })
  expect(await request('/api/v1/friends')).toBe('dan-2')
  refresh.arrive(renewed('noa-2'))
  await expect(call).rejects.toMatchObject({ status: 401, code: 'unauthorized' })
  expect(requests.map(tokenOf)).toEqual([undefined, undefined, 'dan-2'])
  expect(accessToken()).toBe('dan-2')
})

test('the next user reads nothing of a call that fails late; whose session the server ends still does', async () => {
  signIn('noa')
  const late = heldReply()
  serve(() => late.promise)
  const call = request('/api/v1/friends/groups', { method: 'POST' })
  setAuthSession(null)
  late.arrive(reply(500, {}))
  expect(errorMessage(t, await call.catch(error => error))).toBe('')

  signIn('noa')
  serve(() => unauthorized)
  const refused = await request('/api/v1/friends').catch(error => error)
  expect([accessToken(), errorMessage(t, refused)]).toEqual([null, t('errors.unauthorized')])
})

test('a late reply that asks for support does not open the sheet of the next user', async () => {
  signIn('noa')
  const late = heldReply()
  const requests = serve(() => late.promise)
  const call = request('/api/v1/wishes')
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  setAuthSession(null)
  late.arrive(reply(200, { wellbeing: true }))
  expect(await call).toEqual({ wellbeing: true })
  const open = vi.fn()
  const stop = onSupportRequested(open)
  await new Promise(resolve => setTimeout(resolve))
  expect(open).not.toHaveBeenCalled()
  stop()
})

test('a call outlives the end of the sign-up in which it was made', async () => {
  signIn('noa')
  const refusal = heldReply()
  const requests = serve(call => (tokenOf(call) === 'noa-1' ? refusal.promise : reply(200, 'ok')))
  const call = request('/api/v1/profiles/me')
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  signIn('noa', { token: 'noa-2' })
  refusal.arrive(unauthorized)
  expect(await call).toBe('ok')
})

// Failures

test.each([
  ['details', { error: 'x', details: { a: 1 }, fields: { b: 1 } }, { details: { a: 1 } }],
  ['fields', { error: 'x', fields: { b: 1 }, attempts_left: 2 }, { details: { b: 1 } }],
  [
    'a one-time code',
    { error: 'otp_invalid', attempts_left: 0, tier: 1 },
    { details: { attempts_left: 0, tier: 1 } },
  ],
  ['a pause', { error: 'rate_limited', retry_after: 30 }, { retryAfter: 30, details: undefined }],
  ['a pause that is no number', { error: 'rate_limited', retry_after: '30' }, { retryAfter: undefined }],
  ['no code', {}, { code: 'unknown_error' }],
])('the error of a refusal tells of %s', async (_, body, expected) => {
  serve(() => reply(400, body))
  await expect(request('/api/v1/x')).rejects.toMatchObject({ status: 400, body, ...expected })
})

test.each([
  ['a reply that stalls', new HttpFailure('timeout', 'timeout'), 'timeout'],
  ['a certificate fault', new HttpFailure('network', 'SSLHandshakeException: no trust'), 'tls'],
  ['a dead network', new HttpFailure('network', 'network error'), 'network'],
])('%s is an error, and the next call works', async (_, failure, kind) => {
  const requests = serve(() => Promise.reject(failure))
  const error: ApiError = await request('/api/v1/friends').then(
    () => expect.fail('it got an answer'),
    error => error,
  )
  expect(error).toBeInstanceOf(ApiError)
  expect(error).toMatchObject({
    status: 0,
    code: 'network_error',
    isNetworkError: true,
    details: { failure: kind },
  })
  expect(requests[0]!.timeoutMs).toBe(10_000)
  serve(() => reply(200, 'ok'))
  expect(await request('/api/v1/friends')).toBe('ok')
})

test('a dead network is told once to who only looks on, and each time to who has pressed something', async () => {
  await initI18n()
  vi.advanceTimersByTime(MINUTE_MS)
  const heard = vi.fn()
  const stop = subscribePopups(heard)
  serve(() => Promise.reject(new HttpFailure('network', 'network error')))
  const press = () =>
    request('/api/v1/wishes', { method: 'POST' }).catch(error => showError(errorMessage(t, error)))
  await press()
  expect(heard).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(10_000)
  await request('/api/v1/wishes').catch(() => undefined)
  expect(heard).toHaveBeenCalledTimes(1)
  await press()
  expect(heard).toHaveBeenCalledTimes(2)
  stop()
})

test('one lost call is no lost connection while the server gives a sign of life', async () => {
  await initI18n()
  vi.advanceTimersByTime(MINUTE_MS)
  const heard = vi.fn()
  const stop = subscribePopups(heard)
  setProbeBase(() => 'https://server.test')
  serve(({ url }) =>
    url.endsWith('/health') ? reply(200) : Promise.reject(new HttpFailure('network', 'network error')),
  )
  await expect(request('/api/v1/wishes')).rejects.toThrow('network_error')
  expect(await probeNow()).toBe(true)
  expect(heard).not.toHaveBeenCalled()
  setProbeBase(() => '')
  stop()
})

test('a dead network that swallows everything is told once, however long the server is waited for', async () => {
  await initI18n()
  vi.advanceTimersByTime(2 * MINUTE_MS) // what an earlier test has told counts no more
  const heard = vi.fn()
  const stop = subscribePopups(heard)
  setProbeBase(() => 'https://server.test')
  const probe = heldReply()
  serve(({ url }) =>
    url.endsWith('/health') ? probe.promise : Promise.reject(new HttpFailure('timeout', 'timeout')),
  )
  const press = request('/api/v1/wishes', { method: 'POST' })
  await press.catch(error => showError(errorMessage(t, error)))
  vi.advanceTimersByTime(4_000)
  const asked = probeNow()
  probe.arrive(reply(504))
  expect(await asked).toBe(false)
  expect(heard).toHaveBeenCalledTimes(1)
  setProbeBase(() => '')
  stop()
})

test('a call and its probe that were lost are no lost connection while others get answers', async () => {
  await initI18n()
  vi.advanceTimersByTime(3 * MINUTE_MS) // what an earlier test has told counts no more
  const heard = vi.fn()
  const stop = subscribePopups(heard)
  setProbeBase(() => 'https://server.test')
  const probe = heldReply()
  serve(({ url }) => {
    if (url.endsWith('/health')) return probe.promise
    return url.endsWith('/wishes') ? Promise.reject(new HttpFailure('network', 'lost')) : reply(200)
  })
  await expect(request('/api/v1/wishes')).rejects.toThrow('network_error')
  const asked = probeNow()
  await request('/api/v1/friends')
  probe.arrive(reply(504))
  expect(await asked).toBe(true)
  expect(heard).not.toHaveBeenCalled()
  setProbeBase(() => '')
  stop()
})

// Lost replies

describe('a change that may be repeated, and whose reply is lost', () => {
  const PATH = '/api/v1/friends/ben'
  const change = (path = PATH) => request(path, { method: 'DELETE', repeats: ['friend_not_found'] })
  const lost = () => Promise.reject(new HttpFailure('network', 'lost'))
  const changes = (requests: HttpRequest[]) => requests.filter(({ method }) => method !== 'GET')

  beforeEach(() => {
    signIn('noa')
    setProbeBase(() => 'https://server.test')
  })
  afterEach(() => setProbeBase(() => ''))

  test.each([
    ['had not arrived', reply(200, 'done'), 'done'],
    ['had arrived', reply(404, { error: 'friend_not_found' }), null],
  ])('goes out once more: it %s', async (_, answer, outcome) => {
    const requests = serve(({ method }) => {
      if (method === 'GET') return reply(200)
      return changes(requests).length === 1 ? lost() : answer
    })
    expect(await change()).toBe(outcome)
    expect(changes(requests)).toHaveLength(2)
  })

  test('is refused by the same code when it has gone out once', async () => {
    serve(() => reply(404, { error: 'friend_not_found' }))
    await expect(change()).rejects.toThrow('friend_not_found')
  })

  const [walk, group, ben, mia] = ['1', '2', '3', '4'].map(
    n => `${n.repeat(8)}-0000-4000-8000-${n.repeat(12)}`,
  )
  type Call = () => Promise<unknown>
  test.each<[string, Call, Call, number]>([
    [
      'one switch, twice',
      () => privacyApi.update({ suggest_me: false }),
      () => privacyApi.update({ suggest_me: true }),
      1,
    ],
    [
      'two switches',
      () => privacyApi.update({ suggest_me: false }),
      () => privacyApi.update({ read_receipts: false }),
      2,
    ],
    [
      'two lists',
      () => profileApi.saveInterests([], 'activity'),
      () => profileApi.saveInterests([], 'topic_love'),
      2,
    ],
    [
      'two people of a group',
      () => friendsApi.addGroupMember(group!, ben!),
      () => friendsApi.addGroupMember(group!, mia!),
      2,
    ],
    [
      'one comes, another goes',
      () => friendsApi.addGroupMember(group!, ben!),
      () => friendsApi.removeGroupMember(group!, mia!),
      2,
    ],
    [
      'one comes and goes',
      () => friendsApi.addGroupMember(group!, ben!),
      () => friendsApi.removeGroupMember(group!, ben!),
      1,
    ],
    ['unblocked, then asked', () => friendsApi.unblock(ben!), () => friendsApi.signal(ben!), 1],
    ['a waitlist joined and left', () => joinApi.joinWaitlist(walk!), () => joinApi.leaveWaitlist(walk!), 1],
    [
      'a photo, then the one from Google',
      () => profileApi.uploadAvatar({ uri: 'a.jpg' }),
      () => profileApi.useGoogleAvatar(),
      1,
    ],
    ['a photo, and something else', () => profileApi.deleteAvatar(), () => api.cancelDeletion(), 2],
    [
      'a cover, then a share',
      () => api.setIntentCover(walk!, { uri: 'a.jpg' }),
      () => activityQrApi.shareEvent(walk!, 'qr'),
      2,
    ],
  ])('goes out once more unless a newer one undoes it: %s', async (_, earlier, newer, times) => {
    const requests = serve(() => (requests.length === 1 ? lost() : reply(200, {})))
    await Promise.all([earlier().catch(() => undefined), newer()])
    const sent = changes(requests).map(({ method, url, body }) => JSON.stringify([method, url, body]))
    expect(sent.filter(call => call === sent[0])).toHaveLength(times)
  })

  test.each([
    ['the server is away', () => undefined, 504],
    ['its user has signed out', () => setAuthSession(null), 200],
    ['they have changed the same thing again', () => void request(PATH, { method: 'POST' }), 200],
    ['the phone has slept since', () => vi.advanceTimersByTime(MINUTE_MS), 200],
  ])('does not when %s', async (_, meanwhile, health) => {
    const requests = serve(async ({ method }) => {
      if (method === 'DELETE') return lost()
      if (method === 'POST') return reply(200)
      await pause(0)
      meanwhile() // as late as it can be
      return reply(health)
    })
    const error = await change().catch(failure => failure)
    expect(error).toMatchObject({ code: 'network_error', isPast: accessToken() === null })
    expect(requests.filter(({ method }) => method === 'DELETE')).toHaveLength(1)
  })
})

test('the log of a call that failed does not tell where the user is', async () => {
  serve(() => Promise.reject(new HttpFailure('network', 'network error')))
  const query = { lat: 32.0853, lng: 34.7818, q: 'Dizengoff' }
  await request('/api/v1/places/search', { query }).catch(() => undefined)
  const logged = JSON.stringify(vi.mocked(writeLog).mock.calls)
  expect(logged).toContain('/api/v1/places/search?lat=…')
  expect(logged).not.toMatch(/32\.0853|34\.7818|Dizengoff/)
})

test.each([
  ['a refused call', () => request('/api/v1/wishes').catch(() => undefined)],
  ['a refused refresh', refreshSession],
])('%s tells the app that its country or its version is not served', async (_, call) => {
  signIn('noa')
  const heard = vi.fn()
  const stops = [onRegionBlocked(heard), onUpdateRequired(heard)]
  serve(() => reply(451, { error: 'REGION_NOT_SUPPORTED', country: 'FR' }))
  await call()
  signIn('noa') // which ends the pause after the refusal
  serve(() => reply(426, { error: 'app_update_required', min_supported: '2.0.0' }))
  await call()
  expect(heard.mock.calls).toEqual([[{ country: 'FR' }], ['2.0.0']])
  for (const stop of stops) stop()
})

test('a reply that concerns more than its call is heard, and still reaches its caller', async () => {
  const openSheet = vi.fn()
  const askTerms = vi.fn()
  const stops = [onSupportRequested(openSheet), onTermsRequired(askTerms)]
  serve(() => reply(403, { error: 'terms_acceptance_required' }, { 'x-mevra-wellbeing': ' 1 ' }))
  await expect(request('/api/v1/wishes')).rejects.toMatchObject({ code: 'terms_acceptance_required' })
  expect(openSheet).toHaveBeenCalledOnce()
  expect(askTerms).toHaveBeenCalledOnce()
  for (const stop of stops) stop()
})
