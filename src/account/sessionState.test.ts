import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { initI18n } from '../i18n/i18n'
import type { HttpRequest } from '../platform/http'
import { writeLog } from '../platform/log'
import * as secureStorage from '../platform/secureStorage'
import { storage } from '../platform/storage'
import type { SignInReply } from '../services/records/account'
import { type Answers, heldReply, isRefresh, reply, serve, tokenOf } from '../services/scriptedServer'
import { accessToken, handleSessionRevoked, refreshSession } from '../services/tokens'
import { type Popup, subscribePopups } from '../ui/popups'
import { getDeletionNotice, markDeletionScheduled } from './deletion'
import { createSession, type SessionState, suggestionsFrom } from './sessionState'

vi.mock('expo-router', () => ({ router: { push: vi.fn() } }))
vi.mock('../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../platform/log')
vi.mock('../platform/secureStorage', async original => ({ ...(await original<object>()) }))

const SESSION = 'mevra.auth.session'
const fresh = { refresh_token: null, expires_in: 3600, has_profile: true, is_new_user: false }
const signInOf = (user: string, more: Partial<SignInReply> = {}) =>
  ({ ...fresh, user_id: user, email: `${user}@dev.test`, token: `${user}-1`, ...more }) as SignInReply
const storedUser = async () =>
  JSON.parse((await secureStorage.getSecureItem(SESSION)) ?? 'null')?.userId ?? null

let session: SessionState
let stop: () => void
/** Who is in, for the app. */
const userId = () => session.get().session?.userId

/** Answers everything with "done", but for what a test answers itself. */
function serveAll(answers: (request: HttpRequest) => ReturnType<Answers> | undefined = () => undefined) {
  return serve(request => answers(request) ?? reply(204))
}

beforeAll(initI18n)
beforeEach(async () => {
  localStorage.clear()
  serveAll()
  session = createSession()
  stop = session.start()
  await session.load()
})
afterEach(async () => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  serveAll()
  await session.signOut()
  stop()
})

const signIn = (user: string, more?: Partial<SignInReply>) => session.completeSignIn(signInOf(user, more))

test.each([
  ['both names', { given_name: 'Noa', family_name: 'Levi', name: 'Noa Levi' }, 'Noa', 'Levi'],
  ['one name for all', { name: 'Noa Levi' }, 'Noa Levi', null],
  ['a family name alone', { family_name: 'Levi', name: 'Noa Levi' }, 'Noa Levi', 'Levi'],
  ['nothing', undefined, null, null],
])('profile setup offers the names of Google: %s', (_, profile, first, last) => {
  expect(suggestionsFrom(profile)).toMatchObject({ suggestedName: first, suggestedLastName: last })
})

test('a sign-out says goodbye with the old token, and leaves only what belongs to the phone', async () => {
  await signIn('ann')
  await storage.set('mevra.theme', 'dark')
  await storage.set('mevra.chatOutbox:ann:1', '[]')
  const requests = serveAll()
  void session.signOut()
  await session.signOut() // a second press, before the first one shows
  expect(requests.map(({ method, url }) => `${method} ${new URL(url).pathname}`)).toEqual([
    'DELETE /api/v1/users/me/push-token',
    'POST /api/v1/users/me/logout',
  ])
  expect(requests.map(tokenOf)).toEqual(['ann-1', 'ann-1'])
  expect([userId(), accessToken(), await storedUser()]).toEqual([undefined, null, null])
  expect((await storage.keys()).sort()).toEqual(['mevra.device.consent', 'mevra.theme'])
})

test('on a dead network the phone forgets at once, and each goodbye still goes out', async () => {
  await signIn('ann')
  vi.useFakeTimers()
  const requests = serveAll(({ timeoutMs }) => new Promise((_, fail) => setTimeout(fail, timeoutMs)))
  const left = session.signOut()
  expect([userId(), accessToken()]).toEqual([undefined, null])
  await vi.advanceTimersByTimeAsync(0)
  expect(await storedUser()).toBeNull() // whoever closes the app now is signed out at the next start
  await vi.advanceTimersByTimeAsync(6000)
  await left
  expect(requests.map(tokenOf)).toEqual(['ann-1', 'ann-1'])
})

test('a session that has run out is renewed for its goodbye alone', async () => {
  await signIn('ann', { refresh_token: 'r-1', expires_in: 60 })
  const renewal = heldReply()
  const requests = serveAll(request => (isRefresh(request) ? renewal.promise : undefined))
  const left = session.signOut()
  await signIn('ben')
  renewal.arrive(reply(200, { token: 'ann-2', refresh_token: 'r-2', expires_in: 3600 }))
  await left
  expect(requests.filter(({ url }) => /push-token|logout/.test(url)).map(tokenOf)).toEqual(['ann-2', 'ann-2'])
  expect([userId(), accessToken(), await storedUser()]).toEqual(['ben', 'ben-1', 'ben'])
})

test.each([
  ['nobody', null, ['refresh', 'refresh', 'push-token ann-2', 'logout ann-2']],
  ['somebody else', 'ben', ['refresh', 'refresh', 'push-token ann-2', 'logout ann-2']],
  ['the same user, whose pushes go on,', 'ann', ['refresh', 'refresh', 'logout ann-2']],
])(
  'a goodbye that was lost is said again until it is heard, and nobody reads of it: %s is in',
  async (_, next, calls) => {
    vi.useFakeTimers()
    const popups: (Popup | null)[] = []
    const stopListening = subscribePopups(popup => popups.push(popup))
    await signIn('ann', { refresh_token: 'r-1' })
    serveAll(() => Promise.reject(new Error('offline')))
    await session.signOut()
    if (next) await signIn(next)
    await vi.advanceTimersByTimeAsync(3_600_000)

    const renewals = [reply(503), reply(200, { token: 'ann-2', expires_in: 3600 })]
    const requests = serveAll(request => (isRefresh(request) ? renewals.shift() : undefined))
    await vi.advanceTimersByTimeAsync(60_000)
    expect(requests.map(one => [one.url.split('/').pop(), tokenOf(one)].join(' ').trim())).toEqual(calls)
    expect(popups).toEqual([])
    stopListening()
  },
)

test.each([
  ['a sign-out', '/push-token', () => session.signOut()],
  ['a sign-out on all devices', '/revoke-all', () => session.signOutEverywhere()],
  ['the deletion of the account', '/users/me', () => session.deleteAccount()],
])('%s that the server answers late leaves the next user alone', async (_, call, leave) => {
  await signIn('ann')
  const answer = heldReply()
  const requests = serveAll(request => (request.url.endsWith(call) ? answer.promise : undefined))
  const left = leave().catch(() => undefined)
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  handleSessionRevoked()
  await signIn('ben')
  answer.arrive(reply(200, { scheduled_deletion_at: '2030-01-01T00:00:00Z' }))
  await left
  expect([userId(), accessToken(), await storedUser()]).toEqual(['ben', 'ben-1', 'ben'])
  expect(requests.filter(({ url }) => url.endsWith('/logout')).map(tokenOf)).not.toContain('ben-1')
  expect(getDeletionNotice().scheduledAt).toBeNull()
  expect(await storage.get('mevra.device.consent')).toContain('1.5.0')
})

test('the next user can sign out while the goodbye of the last one still waits', async () => {
  await signIn('ann')
  serveAll(request => (tokenOf(request) === 'ann-1' ? new Promise(() => undefined) : undefined))
  void session.signOut()
  handleSessionRevoked()
  await signIn('ben')
  await session.signOut()
  expect(userId()).toBeUndefined()
})

test('a sign-in waits until the last account is forgotten', async () => {
  await signIn('ann')
  await storage.set('mevra.chatOutbox:ann:1', '[]')
  let goOn: () => void = () => undefined
  const slow = new Promise<void>(resolve => {
    goOn = resolve
  })
  const removeMany = storage.removeMany
  vi.spyOn(storage, 'removeMany').mockImplementation(async keys => {
    await slow
    await removeMany(keys)
  })
  handleSessionRevoked()
  const arrived = session.completeSignIn(signInOf('ben'))
  await Promise.resolve()
  goOn()
  await arrived
  expect([userId(), await storedUser()]).toEqual(['ben', 'ben'])
})

test('tokens renewed just before a sign-out are not stored after it', async () => {
  await signIn('ann', { refresh_token: 'r-1' })
  const save = secureStorage.setSecureItem
  vi.spyOn(secureStorage, 'setSecureItem').mockImplementation(async (key, value) => {
    await new Promise(resolve => setTimeout(resolve, 20))
    await save(key, value)
  })
  serveAll(request =>
    isRefresh(request) ? reply(200, { token: 'ann-2', refresh_token: 'r-2', expires_in: 3600 }) : undefined,
  )
  const renewed = refreshSession()
  await vi.waitFor(() => expect(accessToken()).toBe('ann-2'))
  await session.signOut()
  await renewed
  expect(await storedUser()).toBeNull()
})

test('a session that cannot be deleted is overwritten; if that fails too, the user reads that it did', async () => {
  const popups: (Popup | null)[] = []
  const stopListening = subscribePopups(popup => popups.push(popup))
  vi.spyOn(secureStorage, 'deleteSecureItem').mockRejectedValue(new Error('locked'))
  await signIn('ann')
  await session.signOut()
  expect([await storedUser(), popups]).toEqual([null, []])

  await signIn('ann')
  await storage.set('mevra.chatOutbox:ann:1', '[]')
  vi.spyOn(secureStorage, 'setSecureItem').mockRejectedValue(new Error('full'))
  await expect(session.signOut()).rejects.toThrow('full')
  expect(popups).toMatchObject([{ tone: 'error' }])
  expect(vi.mocked(writeLog).mock.lastCall?.[1]).toContain('could not delete the session')
  expect(userId()).toBeUndefined()
  expect(await storage.keys()).toEqual(['mevra.device.consent']) // the rest is gone all the same
  stopListening()
})

test('an account without a profile is not stored until it has one', async () => {
  await signIn('new', { has_profile: false, google_profile: { name: 'Noa' } })
  expect(session.get()).toMatchObject({ session: null, pending: { userId: 'new' }, suggestedName: 'Noa' })
  expect(await storedUser()).toBeNull()
  await session.activatePending()
  expect([userId(), session.get().pending, await storedUser()]).toEqual(['new', null, 'new'])
})

test.each([
  ['with a profile', true],
  ['without one', false],
])(
  'the date of a deletion goes when somebody else signs in, and their welcome when they leave: %s',
  async (_, has_profile) => {
    markDeletionScheduled('2030-01-01T00:00:00Z')
    await signIn('ben', { has_profile })
    expect(getDeletionNotice()).toEqual({ scheduledAt: null, cancelled: false })

    await signIn('ann', { has_profile, deletion_cancelled: true })
    expect(getDeletionNotice().cancelled).toBe(true)
    await session.signOut()
    expect(getDeletionNotice().cancelled).toBe(false)
  },
)
