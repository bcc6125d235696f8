import { expect, test, vi } from 'vitest'
import { blobAt, keepBlob } from './blobs'
import { checkedName } from './fileName'
import { loadFileSystem } from './files'

test.each([
  ['mevra-share-1790000000000-8c1f-22.webp', true],
  ['../databases/session', false],
  ['a/b.png', false],
  ['..', false],
  ['', false],
  ['card-%2e%2e%2f.png', false],
])('a file name from outside: %s', (name, allowed) => {
  if (allowed) expect(checkedName(name)).toBe(name)
  else expect(() => checkedName(name)).toThrow()
})

test('a refused download is an error and no file', async () => {
  vi.stubGlobal('fetch', async () => new Response('not found', { status: 404 }))
  const files = loadFileSystem()!
  await expect(files.download('http://server/card', {}, 'card.png')).rejects.toThrow('404')
  expect(files.list()).toEqual([])
  expect(files.size(files.uriOf('card.png'))).toBeNull()
})

test('a download replaces the file of its name, and a move takes it along', async () => {
  const files = loadFileSystem()!
  vi.stubGlobal('fetch', async () => new Response('first'))
  await files.download('http://server/card', {}, 'card.png')
  vi.stubGlobal('fetch', async () => new Response('second one'))
  const uri = await files.download('http://server/card', {}, 'card.png')
  expect(files.size(uri)).toBe('second one'.length)
  const moved = files.move(uri, 'story.png')
  expect(files.size(uri)).toBeNull()
  expect(files.list()).toEqual([{ name: 'story.png', uri: moved }])
})

test('of photos, downloads and recordings nothing stays when all is swept', async () => {
  const files = loadFileSystem()!
  const photo = keepBlob(new Blob(['photo']))
  vi.stubGlobal('fetch', async () => new Response('card'))
  const card = await files.download('http://server/card', {}, 'card.png')
  files.sweepMedia(60_000)
  expect([photo, card].map(uri => files.size(uri))).toEqual([5, 4])
  files.sweepMedia(0)
  expect([photo, card].map(blobAt)).toEqual([undefined, undefined])
  expect(files.list()).toEqual([])
})
