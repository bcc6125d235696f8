import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { send } from '../platform/http'
import { request } from '../services/client'
import { useRefresh } from './useRefresh'

vi.mock('../platform/http')
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const load = () => request('/api/v1/wishes')
let pull = () => {}
const List = () => {
  pull = useRefresh(load).onRefresh
  return null
}

test('whoever pulls gets the word of the server, not a reply kept for a few seconds', async () => {
  vi.mocked(send).mockResolvedValue({ status: 200, text: '{}', header: () => null })
  await act(async () => createRoot(document.createElement('div')).render(<List />))
  await load()
  await load()
  expect(send).toHaveBeenCalledTimes(1)
  await act(async () => pull())
  expect(send).toHaveBeenCalledTimes(2)
})
