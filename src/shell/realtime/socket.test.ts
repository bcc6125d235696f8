import { type AddressInfo, connect, createServer } from 'node:net'
import { setTimeout as realPause } from 'node:timers/promises'
import { io } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestServer, testServer } from '../../../devserver/testServer'
import { initI18n } from '../../i18n/i18n'
import { joinApi } from '../../services/api'
import { setServerOverride } from '../../services/baseUrl'
import { noteServerFailure, noteServerReached, probeNow, setProbeBase } from '../../services/reachability'
import { getTosReauthNotice } from '../../services/signals'
import { accessToken, setAuthSession, setUnauthorizedHandler } from '../../services/tokens'
import { subscribePopups } from '../../ui/popups'
import { RECONNECT, reconnectDelayRange } from './reconnect'
import { type AppSocket, connectRealtime, disconnectRealtime, emitWithAck } from './socket'

// Against the development server, over real connections.

vi.setConfig({ testTimeout: 30_000 })
vi.mock('../../platform/log')

let server: TestServer
const signedOut = vi.fn(() => setAuthSession(null))

beforeAll(async () => {
  server = await testServer()
  setServerOverride(server.url, null)
  setUnauthorizedHandler(signedOut)
})
afterAll(() => server.close())

async function signIn(minutesLeft = 60) {
  const { user_id: userId, token, refresh_token: refreshToken } = await server.signIn('guest')
  setAuthSession({ userId, token, refreshToken, expiresAt: Date.now() + minutesLeft * 60_000 })
  return token
}

beforeEach(async () => {
  await server.door('POST /reset', {})
  signedOut.mockClear()
  await signIn()
})
afterEach(() => {
  disconnectRealtime()
  vi.useRealTimers()
})

const refuse = (message: string, times = 1) => server.door('POST /sockets/refuse', { message, times })
/** The machine may be busy with other tests. */
const soon = (check: () => void) => vi.waitFor(check, 10_000)
/** Between two attempts, as after a long outage. */
const LONG = 600_000
const isConnected = (socket: AppSocket) => soon(() => expect(socket.connected).toBe(true))
const refusal = (socket: AppSocket) => new Promise(resolve => socket.once('connect_error', resolve))

test('the same user gets the same connection, another one a new one', async () => {
  const socket = connectRealtime('guest')
  expect(connectRealtime('guest')).toBe(socket)
  await isConnected(socket)
  const next = connectRealtime('host')
  expect(next).not.toBe(socket)
  expect(socket.active).toBe(false)
})

test('a refused token is renewed and tried again, once', async () => {
  const token = accessToken()
  await refuse('unauthorized')
  await isConnected(connectRealtime('guest'))
  expect(accessToken()).not.toBe(token)
  expect(signedOut).not.toHaveBeenCalled()

  disconnectRealtime()
  await refuse('unauthorized', 2)
  connectRealtime('guest')
  await soon(() => expect(signedOut).toHaveBeenCalledOnce())
})

test('changed terms sign out, and say why', async () => {
  await refuse('TOS_UPDATE_REQUIRED')
  connectRealtime('guest')
  await soon(() => expect(signedOut).toHaveBeenCalledOnce())
  expect(getTosReauthNotice()).toBe(true)
})

test('an ended session signs out', async () => {
  await isConnected(connectRealtime('guest'))
  await server.door('POST /sockets/close', { user: 'guest', revoke: true })
  await soon(() => expect(signedOut).toHaveBeenCalledOnce())
})

test.each([
  ['too_many_connections', true],
  ['user_inactive', false],
])('refused with %s: tries again by itself: %s', async (message, comesBack) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await refuse(message)
  const socket = connectRealtime('guest')
  await refusal(socket)
  await vi.advanceTimersByTimeAsync(22_000)
  expect(socket.active).toBe(false)
  await vi.advanceTimersByTimeAsync(16_000)
  expect(socket.active).toBe(comesBack)
})

test.each([
  ['valid token: it stays away', 60, false],
  ['token about to expire: back with a new one', 1, true],
])('the server hangs up, %s', async (_, minutesLeft, comesBack) => {
  const socket = connectRealtime('guest')
  await isConnected(socket)
  const token = await signIn(minutesLeft)
  const gone = new Promise(resolve => socket.once('disconnect', resolve))
  await server.door('POST /sockets/close', { user: 'guest' })
  expect(await gone).toBe('io server disconnect')
  expect(socket.active).toBe(comesBack)
  if (comesBack) await isConnected(socket)
  expect(accessToken() !== token).toBe(comesBack)
})

test.each([
  ['calls get through: nothing is said', () => server.url, 0],
  ['nothing gets through: it is said', () => '', 1],
])('no lasting connection, and %s', async (_, callsGoTo, times) => {
  await initI18n()
  vi.useFakeTimers({ now: Date.now() + 31_000, toFake: ['Date'] }) // it is said once in 30 seconds
  const heard = vi.fn()
  const stop = subscribePopups(heard)
  setProbeBase(callsGoTo)
  setServerOverride('http://127.0.0.1:9', null)
  const failure = refusal(connectRealtime('guest'))
  setServerOverride(server.url, null)
  await failure
  await probeNow()
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(heard).toHaveBeenCalledTimes(times)
  vi.useRealTimers()
  setProbeBase(() => '')
  stop()
})

test('a network that changes twice in a moment replaces the connection once, also while the token is renewed', async () => {
  const socket = connectRealtime('guest')
  await isConnected(socket)
  const connects = vi.fn()
  socket.on('connect', connects)
  await signIn(1)
  await server.door('POST /faults', { on: 'POST /auth/refresh', delay_ms: 2000 })
  const change = (type: string) => globalThis.__platform.set('network', { type })
  change('CELLULAR')
  change('WIFI')
  await realPause(1200) // the new line is open, and waits for the token
  change('CELLULAR')
  await isConnected(socket)
  await realPause(500)
  expect(socket.connected).toBe(true)
  expect(connects).toHaveBeenCalledOnce()
})

test('after news, what was read before is read again', async () => {
  await isConnected(connectRealtime('guest'))
  const asked = async () => (await server.door('GET /calls?path=/join-requests')).calls.length
  await joinApi.list()
  await joinApi.list()
  expect(await asked()).toBe(1)
  const news = new Promise(resolve => connectRealtime('guest').once('system:notice', resolve))
  await server.door('POST /events', { to: 'guest', event: 'system:notice', payload: {} })
  await news
  await joinApi.list()
  expect(await asked()).toBe(2)
})

test('what is asked gets an answer, from the server or from the clock', async () => {
  const socket = connectRealtime('guest')
  await isConnected(socket)
  expect(await emitWithAck(socket, 'chat:join', { room_id: 'none' })).toMatchObject({ ok: false })
  await server.door('PATCH /settings', { down: '503' })
  await soon(() => expect(socket.connected).toBe(false))
  expect(await emitWithAck(socket, 'chat:join', { room_id: 'none' }, 50)).toEqual({
    ok: false,
    error: 'network_error',
  })
})

test('the client waits between its attempts as long as it was told', () => {
  const { io: manager } = io('http://127.0.0.1:1', { ...RECONNECT, autoConnect: false, forceNew: true })
  const backoff: { attempts: number; duration(): number } = Reflect.get(manager, 'backoff')
  for (let attempt = 0; attempt < 8; attempt += 1) {
    const [least, most] = reconnectDelayRange(attempt)
    for (let n = 0; n < 50; n += 1) {
      backoff.attempts = attempt
      const waits = backoff.duration()
      expect(waits).toBeGreaterThanOrEqual(least)
      expect(waits).toBeLessThanOrEqual(most)
    }
  }
})

test.each([
  ['whoever would wait for long is there within seconds', undefined, true],
  ['whoever was refused for good stays away', 'user_inactive', false],
])('the server is back: %s', async (_, refused, comesBack) => {
  if (refused) await refuse(refused)
  const socket = connectRealtime('guest')
  await (refused ? refusal(socket) : isConnected(socket))
  socket.io.reconnectionDelayMax(LONG).reconnectionDelay(LONG)
  await server.door('PATCH /settings', { down: 'cut' })
  await soon(() => expect(socket.connected).toBe(false))
  noteServerFailure()
  await server.door('PATCH /settings', { down: false })
  noteServerReached()
  await realPause(2500)
  expect(socket.connected).toBe(comesBack)
})

test('the server is back while an attempt still hangs: it is given up, and the next one follows at once', async () => {
  const hanging = vi.fn()
  const line = createServer(phone => {
    if (hanging.mock.calls.length === 0) return void phone.resume().on('close', hanging)
    const far = connect(Number(new URL(server.url).port))
    phone.pipe(far).pipe(phone)
  })
  await new Promise<void>(ready => line.listen(0, '127.0.0.1', ready))
  setServerOverride(server.url, `http://127.0.0.1:${(line.address() as AddressInfo).port}`)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const socket = connectRealtime('guest')
  setServerOverride(server.url, null)
  socket.io.reconnectionDelayMax(LONG).reconnectionDelay(LONG)
  await new Promise(begun => line.once('connection', begun))
  noteServerFailure()
  noteServerReached()
  await vi.advanceTimersByTimeAsync(8000)
  await soon(() => expect(hanging).toHaveBeenCalledOnce()) // a browser begins no other one beside it
  await vi.advanceTimersByTimeAsync(2000)
  await isConnected(socket)
  disconnectRealtime()
  line.close()
})
