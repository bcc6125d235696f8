import { expect, test, vi } from 'vitest'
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
