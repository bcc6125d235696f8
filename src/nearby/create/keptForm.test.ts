import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepBlob } from '../../platform/blobs'
import { storage } from '../../platform/storage'
import { runResets } from '../../services/resets'
import { setAuthSession } from '../../services/tokens'
import type { CreateForm } from './createForm'
import { openForm } from './keptForm'

vi.mock('../../platform/log')

const NOW = new Date(2027, 2, 10, 12, 10)
const chess: Partial<CreateForm> = { details: 'Chess in the park', visibility: 'friends', groupIds: ['work'] }

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  setAuthSession({ userId: 'noa', token: 'a', refreshToken: 'b', expiresAt: Number.MAX_SAFE_INTEGER })
})
afterEach(async () => {
  vi.useRealTimers()
  await storage.removeMany(await storage.keys())
})

/** As the next start of the app finds it. */
async function reopened(part: Partial<CreateForm>, now = NOW): Promise<CreateForm> {
  const form = await openForm()
  form.change(part)
  vi.runAllTimers()
  vi.setSystemTime(now)
  return (await openForm()).get()
}

test('what was begun is there again, for the day that was meant', async () => {
  const cover = { uri: keepBlob(new Blob(['photo'])) } as CreateForm['cover']
  const tomorrow = { ...chess, cover, day: 1, weekMinutes: 18 * 60 }
  expect(await reopened(tomorrow)).toMatchObject(tomorrow)
  expect(await reopened({}, new Date(2027, 2, 11, 9))).toMatchObject({
    ...chess,
    day: 0,
    todayMinutes: 18 * 60,
  })
})

const cover = { uri: 'file:///cache/gone.jpg' } as CreateForm['cover']
test.each<[string, Partial<CreateForm>, Partial<CreateForm>]>([
  ['a photo whose file is gone', { cover }, { cover: null }],
  ['a password', { details: 'password: hunter22' }, { details: '' }],
  [
    'the friend who has wished for it',
    { friendWish: { userId: 'dana', activityType: 'tea' } },
    { friendWish: null },
  ],
])('%s is not', async (_, part, expected) => {
  expect(await reopened({ ...chess, ...part })).toMatchObject({ ...chess, ...expected })
  expect(JSON.stringify(await storage.get('mevra.newActivity'))).not.toMatch(/hunter22|dana/)
})

test('what an earlier activity has filled in is not, until its user changes something', async () => {
  const again = { id: 'earlier', names: ['Noa'], activityType: 'coffee' as const }
  const form = await openForm()
  form.fill({ activityType: 'coffee', details: 'Black', again }, form.get())
  vi.runAllTimers()
  expect((await openForm()).get()).toMatchObject({ details: '', again: null })
  form.change({ details: 'With milk' })
  vi.runAllTimers()
  expect((await openForm()).get()).toMatchObject({ details: 'With milk', again })
})

test('what is stored and no form leaves an empty one', async () => {
  await storage.set('mevra.newActivity', '{"day":null,"forms":null}')
  expect((await openForm()).get()).toMatchObject({ details: '', day: 'now' })
})

test('what was published is forgotten, and so is everything when its user signs out', async () => {
  const form = await openForm()
  form.change(chess)
  vi.runAllTimers()
  form.clear(form.get())
  vi.runAllTimers()
  expect(await storage.keys()).toEqual([])

  setAuthSession(null)
  runResets()
  form.change(chess)
  vi.runAllTimers()
  expect(await storage.keys()).toEqual([])
})
