// @vitest-environment node
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { plainPng } from '../core/picture.ts'
import { type TestServer, testServer } from '../testServer.ts'

/**
 * One server runs for all the tests here, while the token is renewed before each.
 */
let server: TestServer
let token: string

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
// The reset has to come before the sign-in, so that the token belongs to the fresh state. No
// profile exists yet at this point, and tests that need one create it.
beforeEach(async () => {
  await server.door('POST /reset')
  token = (await server.signIn('newcomer')).token
})

const profile = {
  display_name: 'Tal',
  birth_date: '1999-02-03',
  gender: 'male',
  languages: ['en'],
}

test('a profile, set up and then changed', async () => {
  expect((await server.call('GET /profiles/me', undefined, token)).body.error).toBe('profile_not_found')
  // The first of January keeps the age at 17 on whatever day of the year the test runs, one year
  // short of the limit.
  const young = { ...profile, birth_date: `${new Date().getFullYear() - 17}-01-01` }
  expect((await server.call('POST /profiles', young, token)).body.error).toBe('age_not_eligible')
  expect((await server.call('POST /profiles', profile, token)).status).toBe(204)
  const change = (patch: object) => server.call('PATCH /profiles/me', patch, token)
  // The gender was set when the profile was created, and a different one is refused from then on.
  expect((await change({ gender: 'female' })).body.error).toBe('profile_field_locked')
  expect((await change({ last_name: 'Bar <b>' })).body.error).toBe('invalid_characters')
  expect((await change({ last_name: "Bar-Or O'", marital_status: 'married' })).body).toMatchObject({
    display_name: 'Tal',
    last_name: "Bar-Or O'",
    moderation: { status: 'approved' },
  })
  // Age 0 is a valid child and must not be taken for a missing value. The list is accepted only
  // because the change above made the user married.
  const children = [{ age: 4 }, { age: 0 }]
  expect((await server.call('PUT /profiles/me/children', { children }, token)).body).toMatchObject({
    children,
  })
  // Going back to single drops the saved children.
  await change({ marital_status: 'single' })
  expect((await server.call('GET /profiles/me/children', undefined, token)).body).toEqual({ children: [] })
})

// The first two rows sit on either side of the limit of 128 pixels for the shorter side. The third
// cuts a valid PNG to its first 60 bytes.
test.each([
  ['a photo', plainPng(128, 200, [1, 2, 3]), 200, undefined],
  ['one that is too small', plainPng(127, 200, [1, 2, 3]), 422, 'too_small'],
  ['half of one', plainPng(300, 300, [1, 2, 3]).subarray(0, 60), 422, 'corrupt'],
  ['a text', Buffer.from('hello, this is a text'), 422, 'unsupported_type'],
])('uploading %s', async (_, data, status, reason) => {
  await server.call('POST /profiles', profile, token)
  const form = new FormData()
  // The form says PNG in each case, even for the text, so the refusals have to come from the bytes
  // themselves.
  form.append('avatar', new Blob([new Uint8Array(data)], { type: 'image/png' }), 'avatar.png')
  const reply = await server.call('POST /profiles/me/avatar', form, token)
  expect(reply).toMatchObject({ status, body: reason ? { reason } : { avatar_pending: false } })
  if (reason) return
  // Fetched without a token, as an image tag would do, and compared byte for byte with what was
  // uploaded.
  const photo = await fetch(server.url + reply.body.avatar_url)
  expect(Buffer.from(await photo.arrayBuffer()).equals(data)).toBe(true)
})

test('interests are kept as sent, and ask for a check-in after a week', async () => {
  await server.call('POST /profiles', profile, token)
  const interests = [
    { label: 'Coffee', activity_type: 'coffee' },
    { label: 'Kites', activity_type: null },
  ]
  const saved = await server.call('PUT /profiles/me/interests', { kind: 'activity', interests }, token)
  expect(saved.body).toMatchObject({ interests })
  const isDue = async () =>
    (await server.call('GET /profiles/me', undefined, token)).body.activity_check_in_due
  expect(await isDue()).toBe(false)
  // Exactly seven days, the same span after which the check-in falls due.
  await server.door('POST /clock', { advance_ms: 7 * 86_400_000 })
  token = (await server.signIn('newcomer')).token // the old one has run out
  expect(await isDue()).toBe(true)
})
