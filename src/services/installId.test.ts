import { beforeEach, expect, test, vi } from 'vitest'

const KEY = 'mevra.installId'
let id: typeof import('./installId')
let storage: typeof import('../platform/storage')['storage']

beforeEach(async () => {
  vi.resetModules()
  id = await import('./installId')
  storage = (await import('../platform/storage')).storage
})

test('a stored install id is used as it is, anything else is replaced for good', async () => {
  const stored = 'a1-B2'.repeat(8)
  await storage.set(KEY, stored)
  expect(id.installIdHeader()).toEqual({})
  await id.loadInstallId()
  expect([id.installIdHeader(), id.installIdQuery()]).toEqual([{ 'X-Install-Id': stored }, { iid: stored }])

  await storage.set(KEY, 'abc')
  await id.loadInstallId()
  const { iid } = id.installIdQuery()
  expect(iid).toMatch(/^[0-9a-f]{32}$/)
  expect(await storage.get(KEY)).toBe(iid)
})

test('with a broken storage the install id lasts until the app ends', async () => {
  vi.spyOn(storage, 'get').mockRejectedValue(new Error('broken'))
  await id.loadInstallId()
  const first = id.installIdQuery()
  await id.loadInstallId()
  expect(first.iid).toMatch(/^[0-9a-f]{32}$/)
  expect(id.installIdQuery()).toEqual(first)
})

test.each([
  ['a maker in front of its model', 'SM-S911B', 'samsung', 'samsung SM-S911B'],
  ['a Pixel', 'Pixel 8', 'Google', 'Pixel 8'],
  ['a model that tells its maker', 'OnePlus 11', 'OnePlus', 'OnePlus 11'],
  ['accents', 'Café  Fon', null, 'Cafe Fon'],
  ['another script', 'טלפון', 'Maker', ''],
  [
    'too long, ends without a blank',
    `${'b'.repeat(29)} c`,
    'a'.repeat(30),
    `${'a'.repeat(30)} ${'b'.repeat(29)}`,
  ],
  ['no model', null, 'Maker', ''],
])('deviceHeaderName: %s', (_, model, manufacturer, expected) => {
  expect(id.deviceHeaderName({ model, manufacturer })).toBe(expected)
})
