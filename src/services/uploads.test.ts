import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { apiBaseUrl } from './baseUrl'
import { chatMediaSource, resolveMediaUrl } from './media'
import { heldReply, isRefresh, reply, serve, tokenOf } from './scriptedServer'
import { setAuthSession } from './tokens'
import { chatUploads, profileUploads } from './uploads'

vi.mock('../platform/http', async original => ({ ...(await original<object>()), send: vi.fn() }))
vi.mock('../platform/log')

beforeEach(() => {
  const expiresAt = Date.now() + 3_600_000
  setAuthSession({ userId: 'noa', token: 'first', refreshToken: 'refresh', expiresAt })
})
afterEach(() => setAuthSession(null))

const photo = {
  uri: 'file:///cache/1.jpg',
  fileName: '1.jpg',
  mimeType: 'image/jpeg',
  kind: 'image',
} as const

test('an upload is built anew for its second attempt', async () => {
  const requests = serve(call => {
    if (isRefresh(call)) return reply(200, { token: 'second', expires_in: 3600 })
    return tokenOf(call) === 'second'
      ? reply(200, { message: { id: 'm' } })
      : reply(401, { error: 'unauthorized' })
  })
  expect(await chatUploads.sendMedia('room', photo, 'local-1')).toEqual({ message: { id: 'm' } })
  const [first, , second] = requests
  expect(second!.body).toEqual([
    ['file', { uri: photo.uri, name: '1.jpg', type: 'image/jpeg' }],
    ['client_id', 'local-1'],
  ])
  expect(second!.body).not.toBe(first!.body)
  expect(second!.headers).not.toHaveProperty('Content-Type')
})

test('a video has three minutes, a photo one', async () => {
  const requests = serve(() => reply(200, {}))
  await chatUploads.replaceMedia('room', 'm', photo)
  await chatUploads.replaceMedia('room', 'm', { ...photo, kind: 'video' })
  expect(requests.map(call => [call.method, call.timeoutMs])).toEqual([
    ['PUT', 60_000],
    ['PUT', 180_000],
  ])
})

test('a voice message carries its transcript only when there is one', async () => {
  const requests = serve(() => reply(200, {}))
  await chatUploads.sendVoice('room', { uri: 'file:///v', durationMs: 1200.6, transcript: '' }, 'c')
  await chatUploads.sendVoice('room', { uri: 'file:///v', durationMs: 1200.6, transcript: 'Hi' }, 'c')
  const parts = requests.map(call => (call.body as [string, unknown][]).map(([name]) => name).join(' '))
  expect(parts).toEqual(['audio duration_ms client_id', 'audio duration_ms transcript client_id'])
  expect(requests[0]!.body![1]).toEqual(['duration_ms', '1201'])
})

test.each([
  ['a file too large for what stands before the server', 413, undefined, { code: 'file_too_large' }],
  ['the same in its words', 413, { error: 'entity_too_large' }, { code: 'file_too_large' }],
  ['a code of the server', 413, { error: 'storage_full' }, { code: 'storage_full' }],
  ['a reason', 422, { error: 'media_rejected', reason: 'animated', details: {} }, { details: 'animated' }],
])('the error of a refused upload tells of %s', async (_, status, body, expected) => {
  serve(() => reply(status, body))
  await expect(profileUploads.uploadAvatar(photo)).rejects.toMatchObject(expected)
})

test('a protected picture carries its token beside the address', async () => {
  expect(await chatMediaSource('a/b', 'm', true, '2026 1')).toEqual({
    uri: `${apiBaseUrl()}/api/v1/chats/a%2Fb/media/m?poster=1&v=2026%201`,
    headers: { Authorization: 'Bearer first' },
  })
})

test('a picture that waited for a refresh is not fetched as the next user', async () => {
  setAuthSession({ userId: 'noa', token: 'first', refreshToken: 'refresh', expiresAt: Date.now() })
  const refresh = heldReply()
  serve(() => refresh.promise)
  const source = chatMediaSource('room', 'm')
  const expiresAt = Date.now() + 3_600_000
  setAuthSession({ userId: 'dan', token: 'of-dan', refreshToken: null, expiresAt })
  refresh.arrive(reply(200, { token: 'second', expires_in: 3600 }))
  expect((await source).headers).toEqual({})
})

test.each([
  ['a path', 'media/1.jpg', () => `${apiBaseUrl()}/media/1.jpg`],
  ['a path from the root', '/media/1.jpg', () => `${apiBaseUrl()}/media/1.jpg`],
  ['a plain address', 'http://cdn.example.org/1.jpg', () => 'https://cdn.example.org/1.jpg'],
  ['another scheme', 'ftp://example.org/1.jpg', () => null],
  ['a script', 'javascript:alert(1)', () => null],
  ['nothing', '', () => null],
])('resolveMediaUrl: %s', (_, value, expected) => {
  expect(resolveMediaUrl(value)).toBe(expected())
})
