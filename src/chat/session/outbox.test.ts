import { afterEach, expect, test } from 'vitest'
import { storage } from '../../platform/storage'
import { setAuthSession } from '../../services/tokens'
import { createOutbox, entriesIn, isDue } from './outbox'

const KEY = 'mevra.chatOutbox:me:room'
const NOW = Date.parse('2026-05-01T10:00:00.000Z')
const entry = (id: string, minutesAgo = 0, now = NOW) => ({
  id,
  body: id,
  created_at: new Date(now - minutesAgo * 60_000).toISOString(),
})
const recent = (id: string) => entry(id, 0, Date.now())

afterEach(() => storage.remove(KEY))

test('what is no entry is left out, and what is old or refused goes out no more', () => {
  const stored = [
    entry('b', 59),
    entry('a', 1),
    entry('old', 60),
    { ...entry('refused'), error: 'content_rejected' },
    { id: 1 },
    null,
    { ...entry('c'), created_at: '?' },
  ]
  const due = entriesIn(stored).filter(one => isDue(one, NOW))
  expect(due.map(({ id }) => id)).toEqual(['b', 'a'])
  expect(entriesIn(stored)).toHaveLength(4)
  expect(entriesIn('text')).toEqual([])
})

test('texts that fail together are all kept, however many, and go one by one', async () => {
  const outbox = createOutbox('me', 'room')
  const another = createOutbox('me', 'room') // of the same chat, opened above the first
  const ids = Array.from({ length: 250 }, (_, n) => `text ${n}`)
  await Promise.all(ids.map((id, n) => (n % 2 ? outbox : another).keep(recent(id))))
  await outbox.keep(recent(ids[1]!)) // another attempt
  expect((await outbox.read()).map(({ id }) => id)).toEqual(ids)
  await Promise.all(ids.map(outbox.drop))
  expect(await storage.get(KEY)).toBeNull()
})

test('nothing is kept for an account that has left', async () => {
  const outbox = createOutbox('me', 'room')
  const keeping = outbox.keep(recent('late'))
  setAuthSession({ userId: 'next', token: '', refreshToken: null, expiresAt: 0 })
  await keeping
  await outbox.keep(recent('later'))
  expect(await storage.get(KEY)).toBeNull()
})
