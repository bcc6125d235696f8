import { beforeEach, expect, test, vi } from 'vitest'
import { setSettings } from '../platform/hook'
import { reply, serve } from '../services/scriptedServer'
import { findFriendsInContacts } from './contactScan'

vi.mock('../platform/http')
vi.mock('../platform/log')

const permission = { granted: false, canAskAgain: true, answer: true }
const syncs = (requests: { url: string }[]) => requests.filter(({ url }) => url.endsWith('/contacts/sync'))

beforeEach(() => {
  setSettings('contacts', {
    permission,
    people: [{ name: 'Noa', phones: [{ number: '050-1234567' }], emails: [] }],
  })
})

test('without a verified phone nobody is asked for the contacts', async () => {
  const requests = serve(() => reply(204))
  expect(await findFriendsInContacts(false)).toEqual({ status: 'not_verified' })
  expect(globalThis.__platform.get('contacts').permission.granted).toBe(false)
  expect(requests).toEqual([])
})

test('a refusal is a result, and nothing is sent', async () => {
  setSettings('contacts', { permission: { ...permission, answer: false, canAskAgain: false } })
  const requests = serve(() => reply(204))
  expect(await findFriendsInContacts(true)).toEqual({ status: 'denied', canAskAgain: false })
  expect(syncs(requests)).toEqual([])
})

test.each([
  ['for an hour', { error: 'contact_sync_limit', retry_after: 3600 }, '2026-03-07T13:00:00.000Z'],
  ['for who knows how long', { error: 'contact_sync_limit' }, null],
])('the daily limit is reached %s', async (_, body, retryAt) => {
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-03-07T12:00:00Z'))
  serve(({ url }) => (url.endsWith('/contacts/sync') ? reply(429, body) : reply(204)))
  expect(await findFriendsInContacts(true)).toEqual({ status: 'limited', retryAt })
})

test('any other failure reaches the caller', async () => {
  serve(({ url }) =>
    url.endsWith('/contacts/sync') ? reply(400, { error: 'too_many_contacts' }) : reply(204),
  )
  await expect(findFriendsInContacts(true)).rejects.toMatchObject({ code: 'too_many_contacts' })
})
