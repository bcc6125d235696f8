// @vitest-environment node
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestServer, testServer } from '../testServer.ts'

let server: TestServer
const tokens: Record<string, string> = {}

beforeAll(async () => {
  server = await testServer()
  const users = ['ann', 'ben', 'cat', 'far'].map(key => ({ key }))
  await server.door('POST /reset', { seed: { users } })
  await server.door('PATCH /settings', { handshake_pin: true })
  for (const { key } of users) tokens[key] = (await server.signIn(key)).token
})
afterAll(() => server.close())

const as = (who: string, call: string, body: unknown = {}) => server.call(call, body, tokens[who])
const bump = (who: string, lat = 32) =>
  as(who, 'POST /handshake/bump', {
    lat,
    lng: 34.7,
    accuracy_m: 10,
    peak_g: 3,
    ble_token: null,
    ble_seen: [],
  })

test('three who bump together connect once each has confirmed, without the one who leaves', async () => {
  // 0.01 degrees of latitude is about 1.1 km, far beyond the 50 m within which people count as
  // together, so the fourth waits in a gathering alone.
  const bumps = Promise.all([bump('ann'), bump('ben'), bump('cat'), bump('far', 32.01)])
  // The clock may move on once the server has all four bumps; a later one would begin a new
  // gathering that nobody closes.
  await expect.poll(async () => (await server.door('GET /calls?path=/handshake/bump')).calls.length).toBe(4)
  await server.door('POST /clock', { advance_ms: 3000 })
  const replies = await bumps
  const [{ session_id, pin, members }, ben, , alone] = replies.map(({ body }) => body.matched)
  expect([members.length, ben.session_id, alone]).toEqual([3, session_id, null])

  const step = async (who: string, name: string, body?: object) => {
    const reply = await as(who, `POST /handshake/${session_id}/${name}`, body)
    // An error comes first, then the number of friends made, then the plain status, so one value
    // tells the outcomes apart.
    return reply.body?.error ?? reply.body?.friends?.length ?? reply.status
  }
  expect(await step('ann', 'confirm', { pin: '0' })).toBe('pin_mismatch')
  expect(await step('ann', 'commit')).toBe('handshake_not_confirmed')
  for (const who of ['ann', 'ben']) expect(await step(who, 'confirm', { pin })).toBe(200)
  // Two members stay, so the handshake goes on without cat.
  expect(await step('cat', 'cancel')).toBe(204)
  expect(await step('cat', 'confirm', { pin })).toBe('handshake_not_found')
  // Friendship needs both sides: ann commits before anybody else and gains nobody, then ben's
  // commit connects the two.
  expect(await step('ann', 'commit')).toBe(0)
  expect(await step('ben', 'commit')).toBe(1)
  expect(await step('ben', 'commit')).toBe('handshake_committed')
})
