import { afterEach, expect, test, vi } from 'vitest'
import { keepBlob } from '../../platform/blobs'
import { storage } from '../../platform/storage'
import { runResets } from '../../services/resets'
import { setAuthSession } from '../../services/tokens'
import { addUnsent, dropUnsent, isDue, needsFiles, newRow, restoreUnsent, unsentIn } from './outbox'

vi.mock('../../platform/log')

const ROOM = { roomId: 'room', userId: 'me' }
const KEY = 'mevra.chatOutbox:me:room'
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()
const entry = (id: string, minutesAgo = 0) => ({ id, body: id, created_at: ago(minutesAgo) })
const text = (id: string) => ({ row: newRow(ROOM, id, id, ago(0)), triedAt: Date.now(), after: null })
const waiting = () => unsentIn(ROOM).map(({ row }) => row.id)

afterEach(async () => {
  runResets()
  await storage.remove(KEY)
})

test('what is no entry is left out, and what is old or refused goes out no more', async () => {
  const stored = [
    entry('b', 59),
    entry('a', 1),
    entry('old', 61),
    { ...entry('refused'), error: 'content_rejected' },
    { id: 1 },
    null,
    { ...entry('c'), created_at: '?' },
  ]
  await storage.set(KEY, JSON.stringify(stored))
  await restoreUnsent('me')
  expect(waiting()).toEqual(['b', 'a', 'old', 'refused'])
  const due = unsentIn(ROOM).filter(one => !one.isGivenUp && isDue(one))
  expect(due.map(({ row }) => row.id)).toEqual(['b', 'a'])
})

test('a photo that was told as unsent is offered for a day, and only while the phone has its file', async () => {
  const photo = { kind: 'image', uri: keepBlob(new Blob(['photo'])), width: 4, height: 3 }
  const gone = { ...photo, uri: 'gone.jpg' }
  const error = 'network_error'
  const stored = [
    { ...entry('there', 23 * 60), upload: photo, error },
    { ...entry('yesterday', 25 * 60), upload: photo, error },
    { ...entry('gone'), upload: gone, error },
    { ...entry('damaged'), upload: 1 },
    { ...entry('not told yet', 50 * 60), upload: photo },
    { ...entry('not told that it is gone'), upload: gone },
  ]
  await storage.set(KEY, JSON.stringify(stored))
  expect(await needsFiles('me')).toBe(true)
  expect(unsentIn(ROOM).map(({ row }) => row)).toMatchObject([
    { id: 'there', body: '📷', media: { kind: 'image', width: 4, height: 3 }, localUri: photo.uri },
    { id: 'not told yet' },
    { id: 'not told that it is gone' },
  ])
  await vi.waitFor(async () => expect(await storage.get(KEY)).not.toContain('yesterday'))
  dropUnsent(unsentIn(ROOM))
  expect(await needsFiles('me')).toBe(false)
})

test('what is written before the phone has read the older texts overwrites none of them', async () => {
  await storage.set(KEY, JSON.stringify([entry('old')]))
  const restored = restoreUnsent('me')
  addUnsent(text('new'))
  await restored
  await vi.waitFor(async () => expect(await storage.get(KEY)).toContain('new'))
  expect(await storage.get(KEY)).toContain('old')
  dropUnsent(unsentIn(ROOM))
  await vi.waitFor(async () => expect(await storage.get(KEY)).toBeNull())
})

test.each(['keys', 'get'] as const)(
  'when %s fails, nothing is overwritten, and it is read again',
  async call => {
    await storage.set(KEY, JSON.stringify([entry('old')]))
    vi.spyOn(storage, call).mockRejectedValueOnce(new Error('busy'))
    addUnsent(text('new'))
    await restoreUnsent('me')
    await restoreUnsent('me')
    expect(waiting()).toEqual(['old', 'new'])
    expect(await storage.get(KEY)).toContain('old')
  },
)

test('nothing is kept for an account that has left', async () => {
  addUnsent(text('late'))
  setAuthSession({ userId: 'next', token: '', refreshToken: null, expiresAt: 0 })
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(await storage.get(KEY)).toBeNull()
})
