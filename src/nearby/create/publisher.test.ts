import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestServer, testServer } from '../../../devserver/testServer'
import { readMyActivities } from '../../activities/mine/readMyActivities'
import { initI18n } from '../../i18n/i18n'
import { api } from '../../services/api'
import { setServerOverride } from '../../services/baseUrl'
import { ApiError } from '../../services/client'
import type { IntentDraft } from '../../services/records/activities'
import type { MyActivities } from '../../services/records/myActivities'
import { setAuthSession } from '../../services/tokens'
import { createForm } from './createForm'
import { createPublisher } from './publisher'

// Against the development server, which loses answers on demand.

vi.mock('../../platform/log')

let server: TestServer
let token: string
let publisher: ReturnType<typeof createPublisher>

const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString()
const TEA = inHours(30)
const sent = createForm().get()
const attempt = (part: Partial<IntentDraft> = {}) => {
  const here = { lat: 32.0013703, lng: 34.7327201 }
  const draft: IntentDraft = {
    activity_type: 'tea',
    destination: { name: 'The corner', ...here },
    travel_mode: 'walking',
    target_gender: 'all',
    ...here,
    ttl_minutes: 60,
    max_participants: 2,
    scheduled_at: TEA,
    ...part,
  }
  return { draft, sent }
}
const lose = (on: string, cut: 'before' | 'after') => server.door('POST /faults', { on, cut })
const noAnswer = { code: 'network_error' }

async function signIn(user: string): Promise<void> {
  const reply = await server.signIn(user)
  token = reply.token
  setAuthSession({
    userId: reply.user_id,
    token,
    refreshToken: reply.refresh_token,
    expiresAt: Date.now() + reply.expires_in * 1000,
  })
  publisher = createPublisher()
  publisher.look()
}

/** When the user has people come to tea. */
async function open(): Promise<string[]> {
  const { created }: MyActivities = (await server.call('GET /activities/me', undefined, token)).body
  return created.flatMap(({ activity_type, starts_at }) => (activity_type === 'tea' ? (starts_at ?? '') : []))
}

beforeAll(async () => {
  await initI18n()
  server = await testServer()
  setServerOverride(server.url, null)
})
afterAll(() => server.close())
beforeEach(async () => {
  await server.door('POST /reset', {})
  await signIn('stranger')
})

test('what has arrived without an answer is published', async () => {
  await lose('POST /intents', 'after')
  expect(await publisher.publish(attempt())).toMatchObject({ activity_type: 'tea', starts_at: TEA })
  expect(await open()).toEqual([TEA])
})

test('so is what a phone has sent twice by itself', async () => {
  const create = api.createIntent
  vi.spyOn(api, 'createIntent').mockImplementationOnce(async draft => {
    await create(draft)
    return create(draft)
  })
  expect(await publisher.publish(attempt())).toMatchObject({ starts_at: TEA })
  expect(await open()).toEqual([TEA])
})

test('what never arrived is opened by the next press, once', async () => {
  await lose('POST /intents', 'before')
  await expect(publisher.publish(attempt())).rejects.toMatchObject(noAnswer)
  expect(await open()).toEqual([])
  await publisher.publish(attempt())
  expect(await open()).toEqual([TEA])
})

/** The server opens it, and then can't be reached. */
async function publishUnheard(): Promise<void> {
  await lose('POST /intents', 'after')
  await server.door('POST /faults', { on: 'GET /activities/me', cut: 'before', times: 0 })
  await expect(publisher.publish(attempt())).rejects.toMatchObject(noAnswer)
}
const serverIsBack = () => server.door('DELETE /faults')

test('what a look at the form has seen while it was sent is not opened a second time', async () => {
  const create = api.createIntent
  vi.spyOn(api, 'createIntent').mockImplementationOnce(async draft => {
    await create(draft)
    publisher.look()
    await readMyActivities()
    await server.door('POST /faults', { on: 'GET /activities/me', cut: 'before' })
    throw new ApiError(0, 'network_error')
  })
  await expect(publisher.publish(attempt())).rejects.toMatchObject(noAnswer)
  expect(await publisher.publish(attempt())).toMatchObject({ starts_at: TEA })
  expect(await open()).toEqual([TEA])
})

test('what somebody has joined meanwhile gives way only when the user says so', async () => {
  await publishUnheard()
  await serverIsBack()
  const { created }: MyActivities = (await server.call('GET /activities/me', undefined, token)).body
  const { id } = created.find(({ activity_type }) => activity_type === 'tea')!
  await server.call(`POST /intents/${id}/join`, {}, (await server.signIn('guest')).token)
  const { incoming } = (await server.call('GET /join-requests', undefined, token)).body
  const [request] = incoming.filter(({ intent_id }: { intent_id: string }) => intent_id === id)
  await server.call(`POST /intents/${id}/respond`, { request_id: request.id, action: 'accept' }, token)

  const forWomen = attempt({ target_gender: 'female_only' })
  await expect(publisher.publish(forWomen)).rejects.toMatchObject({ details: { conflict: { id } } })
})

test('another time takes the place of what nobody has heard of', async () => {
  await publishUnheard()
  const later = attempt({ scheduled_at: inHours(35) })
  await expect(publisher.publish(later)).rejects.toMatchObject(noAnswer) // or there would be two
  await serverIsBack()
  expect(await open()).toEqual([TEA])
  await publisher.publish(later)
  expect(await open()).toEqual([later.draft.scheduled_at])
})

test('what an earlier run of the app has opened gives way only when the user says so', async () => {
  await publishUnheard()
  await serverIsBack()
  publisher = createPublisher()
  await publisher.recall()
  const forWomen = attempt({ target_gender: 'female_only' })
  await expect(publisher.publish(forWomen)).rejects.toMatchObject({ code: 'activity_time_overlap' })
  expect(await open()).toEqual([TEA])
})

test('what has arrived is found once the server is back, also by who has looked at the form since', async () => {
  await publishUnheard()
  await serverIsBack()
  publisher.look()
  expect(await publisher.findOut(() => true)).toMatchObject({ created: { starts_at: TEA } })
  expect(publisher.unanswered()).toBeUndefined()
})

test('it is not looked for among the activities of the next user', async () => {
  await publishUnheard()
  await serverIsBack()
  const ofStranger = publisher
  await signIn('guest')
  await publisher.publish(attempt())
  expect(await ofStranger.findOut(() => true)).toBeNull()
})

test('an earlier one that looks the same is not taken for what never arrived', async () => {
  await publisher.publish(attempt())
  publisher.look()
  const forWomen = attempt({ target_gender: 'female_only' })
  await lose('POST /intents', 'before')
  await expect(publisher.publish(forWomen)).rejects.toMatchObject(noAnswer)
  await expect(publisher.publish(forWomen)).rejects.toMatchObject({ code: 'activity_time_overlap' })
})

test('what the server is still at work on is looked for again', async () => {
  const create = api.createIntent
  let arrive = async () => {}
  vi.spyOn(api, 'createIntent').mockImplementationOnce(async draft => {
    arrive = async () => void (await create(draft))
    throw new ApiError(0, 'network_error')
  })
  await expect(publisher.publish(attempt())).rejects.toMatchObject(noAnswer)
  expect(await publisher.findOut(() => true)).toBeNull()
  await arrive()
  expect(await publisher.findOut(() => true)).toMatchObject({ created: { starts_at: TEA } })
})
