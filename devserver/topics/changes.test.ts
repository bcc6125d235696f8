// @vitest-environment node
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type TestServer, testServer } from '../testServer.ts'

let server: TestServer
let ids: Record<string, string>
const tokens: Record<string, string> = {}

beforeAll(async () => {
  server = await testServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  const keys = ['ann', 'ben', 'cat']
  const activities = [
    { key: 'walk', host: 'ann', start_minutes: 60, members: ['ben', 'cat'] },
    { key: 'tea', host: 'cat', start_minutes: 300, members: ['ben'] },
  ]
  // The start minutes put tea four hours after walk, so nobody's plans collide until a test moves
  // walk.
  ids = (await server.door('POST /reset', { seed: { users: keys.map(key => ({ key })), activities } })).ids
  for (const key of keys) tokens[key] = (await server.signIn(key)).token
})

const as = (who: string, call: string, body?: unknown) => server.call(call, body, tokens[who])
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
const edit = async (change: object) => (await as('ann', `PATCH /intents/${ids.walk}`, change)).body
const asked = async (who: string) => (await as(who, 'GET /activities/me')).body.reschedule_pending

test('a new time asks those with other plans, and a new place in between doesn’t answer for them', async () => {
  // 310 minutes is ten minutes after tea starts, so both members of walk collide with it: ben as a
  // member there, cat as its host.
  const moved = await edit({ scheduled_at: inMinutes(310), ttl_minutes: 60 })
  expect(moved).toEqual({ participants: { pending_decision: 2 } })
  // No scheduled_at in this edit, so the open questions must survive it.
  await edit({ destination: { name: 'Park', lat: 32.001, lng: 34.733 } })
  expect(await asked('ben')).toMatchObject([{ intent_id: ids.walk, conflicts: [{ role: 'member' }] }])
  expect(await asked('cat')).toMatchObject([{ conflicts: [{ role: 'owner' }] }])

  await as('ben', `POST /intents/${ids.walk}/reschedule/respond`, { action: 'accept' })
  // Accepting the new time made ben leave tea, the plan that collided.
  expect((await as('cat', 'GET /activities/me')).body.created[0].participants).toEqual([])
  await as('cat', `POST /intents/${ids.walk}/leave`, {})
  expect([await asked('ben'), await asked('cat')]).toEqual([[], []])

  // Ben is no longer in tea, so moving walk again leaves him nothing to decide.
  await edit({ scheduled_at: inMinutes(60), ttl_minutes: 60 })
  expect(await asked('ben')).toEqual([])
})

test('an approved suggestion changes the activity and overtakes the others', async () => {
  const place = { name: 'Park', lat: 32.001, lng: 34.733 }
  const suggest = (who: string, change: object) =>
    as(who, `POST /activities/${ids.walk}/suggest-change`, change)
  await suggest('ben', { destination: place })
  // Null is a real proposal, to have no destination, so this is refused for the one still open and
  // not as an empty change.
  expect((await suggest('ben', { destination: null })).body.error).toBe('suggestion_pending')
  // The limit of one open suggestion counts for each member alone, so cat may still make one.
  await suggest('cat', { destination: null })
  // Suggestions come in the order they were made, so the first is ben's.
  const [first] = (await as('ann', 'GET /activities/me')).body.suggestions_pending
  expect(first).toMatchObject({ proposal: { destination: place }, previous: { destination: {} } })
  await as('ann', `POST /activities/${ids.walk}/suggestions/${first.id}/respond`, { action: 'approve' })
  const mine = async (who: string) => (await as(who, 'GET /activities/me')).body.my_suggestions
  // Approving ben's closes cat's as well, though nobody answered it.
  expect([await mine('ben'), await mine('cat')]).toMatchObject([
    [{ status: 'approved' }],
    [{ status: 'superseded' }],
  ])
})
