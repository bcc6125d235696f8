import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { beforeEach, expect, test, vi } from 'vitest'
import { RemoteImage, type RemoteSource } from './remote'

const fetched = vi.fn<typeof fetch>()
const onError = vi.fn()
let page: HTMLElement
let draw: (source: RemoteSource | null) => Promise<void>

beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  vi.stubGlobal('fetch', fetched)
  fetched.mockReset()
  fetched.mockImplementation(async () => new Response('a picture'))
  onError.mockReset()
  page = document.createElement('div')
  const root = createRoot(page)
  draw = source =>
    act(async () => root.render(source && <RemoteImage source={source} fit="cover" onError={onError} />))
})

const withToken = (uri: string, token: string) => ({ uri, headers: { Authorization: `Bearer ${token}` } })
const show = () => act(async () => page.querySelector('img')!.dispatchEvent(new Event('load')))

test('a picture on the screen is not loaded again for a new token, but for a new address', async () => {
  await draw(withToken('http://server/a', 'one'))
  await show()
  await draw(withToken('http://server/a', 'one'))
  await draw(withToken('http://server/a', 'two'))
  expect(fetched).toHaveBeenCalledTimes(1)
  await draw(withToken('http://server/b', 'two'))
  expect(fetched).toHaveBeenLastCalledWith(
    'http://server/b',
    expect.objectContaining({ headers: { Authorization: 'Bearer two' } }),
  )
})

test('a picture that an old token did not open is tried again with the new one', async () => {
  fetched.mockImplementationOnce(async () => new Response(null, { status: 401 }))
  await draw(withToken('http://server/a', 'old'))
  expect(onError).toHaveBeenCalledTimes(1)
  expect(page.querySelector('img')).toBeNull()
  await draw(withToken('http://server/a', 'new'))
  expect(page.querySelector('img')).not.toBeNull()
})

test('a picture leaves the memory with its view', async () => {
  const freed = vi.spyOn(URL, 'revokeObjectURL')
  await draw(withToken('http://server/a', 'one'))
  const address = page.querySelector('img')!.src
  await draw(null)
  expect(freed).toHaveBeenCalledWith(address)
})
