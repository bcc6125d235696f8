// @vitest-environment node
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { io, type Socket } from 'socket.io-client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { startServer } from './server.ts'
import { type TestServer, testServer } from './testServer.ts'

let server: TestServer
const sockets: Socket[] = []

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
beforeEach(() => server.door('POST /reset'))
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.disconnect()
})

function connect(token: string): Promise<Socket> {
  const socket = io(server.url, { transports: ['websocket'], auth: { token }, reconnection: false })
  sockets.push(socket)
  return new Promise((resolve, reject) => {
    socket.on('connect', () => resolve(socket))
    socket.on('connect_error', reject)
  })
}
const heard = (socket: Socket, event: string) => new Promise(resolve => socket.once(event, resolve))

test('it does not start in production', async () => {
  const before = process.env.NODE_ENV
  process.env.NODE_ENV = 'production'
  await expect(startServer({ port: 0 })).rejects.toThrow('production')
  process.env.NODE_ENV = before
})

test('a reply that is cut within stalls half-way, after the call was carried out', async () => {
  const { token } = await server.signIn('guest')
  await server.door('POST /faults', { on: 'POST /users/me/push-token', cut: 'within' })
  const reply = await fetch(`${server.url}/api/v1/users/me/push-token`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ push_token: 'abc' }),
  })
  const reader = reply.body!.getReader()
  const first = await reader.read()
  expect(new TextDecoder().decode(first.value)).toBe('{"push_ena')
  const rest = reader.read().catch(() => 'broken off')
  const waited = new Promise(resolve => setTimeout(resolve, 200, 'nothing more'))
  expect(await Promise.race([rest, waited])).toBe('nothing more')
  await server.door('POST /reset')
  expect(await rest).toBe('broken off')
})

test('faults hold for the calls they name, as often as they say', async () => {
  const { token } = await server.signIn('guest')
  const other = await server.signIn('host')
  const fault = { on: 'GET /legal/status', user: 'guest', times: 2, reply: { status: 503 } }
  await server.door('POST /faults', fault)
  await server.door('POST /faults', { on: 'GET /users/me/app-config', add: { body: { wellbeing: true } } })
  expect((await server.call('GET /legal/status', undefined, other.token)).status).toBe(200)
  const seen = []
  for (let i = 0; i < 3; i++) seen.push((await server.call('GET /legal/status', undefined, token)).status)
  expect(seen).toEqual([503, 503, 200])
  const config = await server.call('GET /users/me/app-config', undefined, token)
  expect(config.body).toMatchObject({ lab_allowed: true, wellbeing: true })
  await server.door('POST /faults', { on: 'GET /health', cut: 'before', times: 0 })
  await expect(fetch(`${server.url}/health`)).rejects.toThrow()
  await server.door('DELETE /faults')
  expect((await fetch(`${server.url}/health`)).status).toBe(200)
})

test('a refresh token still works for a minute after its successor, then ends the session', async () => {
  const first = await server.signIn('guest')
  const refresh = (refresh_token: string | null) => server.call('POST /auth/refresh', { refresh_token })
  const second = await refresh(first.refresh_token)
  expect((await server.call('GET /legal/status', undefined, second.body.token)).status).toBe(200)
  expect((await server.call('GET /legal/status', undefined, first.token)).status).toBe(200)
  expect((await refresh(first.refresh_token)).status).toBe(200) // its reply may have been lost
  await server.door('POST /clock', { advance_ms: 61_000 })
  expect(await refresh(first.refresh_token)).toEqual({ status: 401, body: { error: 'refresh_reused' } })
  expect((await server.call('GET /legal/status', undefined, second.body.token)).status).toBe(401)
})

test('sockets: refused by name, told of events, and told when their session ends', async () => {
  const { token } = await server.signIn('guest')
  await expect(connect('nonsense')).rejects.toThrow('unauthorized')
  await server.door('POST /sockets/refuse', { message: 'rate_limited', user: 'guest' })
  await expect(connect(token)).rejects.toThrow('rate_limited')
  const socket = await connect(token)
  const notice = heard(socket, 'system:notice')
  await server.door('POST /events', { to: 'guest', event: 'system:notice', payload: { a: 1 } })
  expect(await notice).toEqual({ a: 1 })
  const [revoked, gone] = [heard(socket, 'session:revoked'), heard(socket, 'disconnect')]
  await server.door('POST /sockets/close', { user: 'guest', revoke: true })
  expect(await revoked).toEqual({})
  expect(await gone).toBe('io server disconnect')
})

test('a server that is down breaks sockets off and answers nothing, its door aside', async () => {
  const socket = await connect((await server.signIn('guest')).token)
  const gone = heard(socket, 'disconnect')
  await server.door('PATCH /settings', { down: 'cut' })
  expect(await gone).toBe('transport close')
  await expect(fetch(`${server.url}/health`)).rejects.toThrow()
  await server.door('PATCH /settings', { down: false })
  expect((await fetch(`${server.url}/health`)).status).toBe(200)
})

test('the built app is handed out on the same port, beside the server', async () => {
  const webRoot = await mkdtemp(join(tmpdir(), 'web-'))
  await writeFile(join(webRoot, 'index.html'), 'the app')
  await writeFile(join(webRoot, 'main.js'), 'its script')
  const stage = await startServer({ port: 0, webRoot })
  try {
    const page = async (path: string) => (await fetch(stage.url + path)).text()
    expect(await page('/')).toBe('the app')
    expect(await page('/main.js')).toBe('its script')
    expect(await page('/settings/two-step?x=1')).toBe('the app')
    expect(await page('/../server.ts')).toBe('the app')
    expect(await page('/legal/terms')).toBe('the app')
    expect(await page('/legal/terms?lang=he')).toContain('<html lang="he" dir="rtl">')
    expect(await page('/health')).toBe('{"status":"ok"}')
    expect(await page('/api/v1/nothing')).toBe('{"error":"not_found"}')
  } finally {
    await stage.close()
    await rm(webRoot, { recursive: true })
  }
})

test('a share link leads to the app where a browser has it from elsewhere', async () => {
  const dev = await startServer({ port: 0 })
  try {
    const share = () => fetch(`${dev.url}/a/HM8HU2FF5C2Y`, { redirect: 'manual' })
    expect((await share()).status).toBe(200)
    await fetch(`${dev.url}/health`, { headers: { Origin: 'http://localhost:8081' } })
    expect((await share()).headers.get('location')).toBe('http://localhost:8081/a/HM8HU2FF5C2Y')
  } finally {
    await dev.close()
  }
})
