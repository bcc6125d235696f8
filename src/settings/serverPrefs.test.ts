import { afterEach, expect, test, vi } from 'vitest'
import { setAuthSession } from '../services/tokens'
import { createServerPrefs } from './serverPrefs'

interface Prefs {
  a: boolean
  b: boolean
  from: number
  to: number
}

/** A server whose answers the test gives, in any order. */
async function start() {
  const record: Prefs = { a: false, b: false, from: 8, to: 20 }
  const sent: { body: Partial<Prefs>; accept(): void; refuse(): void }[] = []
  const refused = vi.fn()
  const get = vi.fn(async () => ({ ...record }))
  const update = (body: Partial<Prefs>) =>
    new Promise<Prefs>((resolve, reject) => {
      sent.push({
        body,
        accept: () => resolve({ ...Object.assign(record, body) }),
        refuse: () => reject(new Error('refused')),
      })
    })
  const prefs = createServerPrefs<Prefs>({ get, update }, refused)
  await prefs.load()
  return { prefs, sent, refused, get }
}
const settle = () => vi.advanceTimersByTimeAsync(0)

vi.useFakeTimers()
afterEach(() => setAuthSession(null))

test('a refusal takes back its own field alone, and is told', async () => {
  const { prefs, sent, refused } = await start()
  prefs.change('a', { a: true })
  prefs.change('b', { b: true })
  sent[1]!.accept()
  await settle()
  expect(prefs.get()).toMatchObject({ a: true, b: true }) // the answer still said a: false
  sent[0]!.refuse()
  await settle()
  expect(prefs.get()).toMatchObject({ a: false, b: true })
  expect(refused).toHaveBeenCalledOnce()
})

test('steps go out together, the next ones after them, and an old answer moves nothing back', async () => {
  const { prefs, sent } = await start()
  for (const from of [9, 10, 11]) prefs.change('hours', { from, to: 20 }, 700)
  expect(sent).toHaveLength(0)
  await vi.advanceTimersByTimeAsync(700)
  prefs.change('hours', { from: 12, to: 20 }, 700)
  await vi.advanceTimersByTimeAsync(700)
  expect(sent.map(({ body }) => body)).toEqual([{ from: 11, to: 20 }])
  sent[0]!.accept()
  await settle()
  expect(prefs.get()!.from).toBe(12)
  expect(sent[1]!.body).toEqual({ from: 12, to: 20 })
})

test('a list of settings asked for before a change knows nothing of it', async () => {
  const { prefs, sent } = await start()
  const loading = prefs.load()
  prefs.change('a', { a: true })
  await loading
  expect(prefs.get()!.a).toBe(true)
  await prefs.load() // asked for while the change is on its way
  expect(prefs.get()!.a).toBe(true)
  sent[0]!.refuse()
  await settle()
  expect(prefs.get()!.a).toBe(false)
})

test('leaving sends at once what still waits, and says nothing if that fails', async () => {
  const { prefs, sent, refused } = await start()
  prefs.change('hours', { from: 9, to: 20 }, 700)
  prefs.leave()
  expect(sent).toHaveLength(1)
  sent[0]!.refuse()
  await settle()
  expect(refused).not.toHaveBeenCalled()
})

test('what waits is never sent for the next user', async () => {
  const { prefs, sent } = await start()
  prefs.change('a', { a: true })
  prefs.change('a', { a: false })
  setAuthSession({ userId: 'next', token: 't', refreshToken: null, expiresAt: 0 })
  sent[0]!.accept()
  await settle()
  expect(sent).toHaveLength(1)
})
