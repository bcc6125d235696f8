import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { beforeEach, expect, test, vi } from 'vitest'
import { placesApi } from '../../services/api'
import type { PlaceResult } from '../../services/records/places'
import { usePlaceSearch } from './usePlaceSearch'

vi.mock('../../platform/log')
vi.mock('./searchCountry', () => ({ searchCountry: async () => 'IL' }))
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

let search: ReturnType<typeof usePlaceSearch>
function Field() {
  search = usePlaceSearch()
  return null
}

const call = vi.spyOn(placesApi, 'search')
const type = (text: string) => act(async () => search.type(text))
const pass = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms))
const place = { id: 'pier', name: 'Pier', lat: 32, lng: 34.7 }

beforeEach(async () => {
  vi.useFakeTimers()
  call.mockReset().mockResolvedValue({ results: [place] })
  await act(async () => createRoot(document.createElement('div')).render(<Field />))
})

test('letters that follow each other quickly are one question', async () => {
  for (const text of ['p', 'pi', 'pie', 'pier', 'pier ']) {
    await type(text)
    await pass(300)
  }
  expect(search).toMatchObject({ isAsked: true, isSearching: true, places: [] })
  await pass(50)
  expect(call.mock.calls).toEqual([['pier', 'he', 'IL']])
  expect(search).toMatchObject({ isSearching: false, places: [place] })
})

test('a search that is given up ends, and its answer comes too late', async () => {
  let answer = (_: { results: PlaceResult[] }) => {}
  const late = new Promise<{ results: PlaceResult[] }>(resolve => {
    answer = resolve
  })
  call.mockReturnValueOnce(late)
  await type('pier')
  await pass(350)
  await type('p')
  expect(search).toMatchObject({ isAsked: false, isSearching: false })
  await act(async () => answer({ results: [place] }))
  expect(search.places).toEqual([])
})

test('no answer is told from no place, and a place without a position is none', async () => {
  call.mockRejectedValueOnce(new Error('offline'))
  await type('pier')
  await pass(350)
  expect(search).toMatchObject({ failed: true, isEmpty: true, isSearching: false })
  call.mockResolvedValueOnce({ results: [{ id: 'x', name: 'Nowhere' } as PlaceResult] })
  await type('piers')
  await pass(350)
  expect(search).toMatchObject({ failed: false, isEmpty: true, places: [], isSearching: false })
})
