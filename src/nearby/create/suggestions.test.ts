import { beforeEach, expect, test, vi } from 'vitest'
import { getCurrentCoords } from '../../location/position'
import { api } from '../../services/api'
import { keptSuggestions, refreshSuggestions } from './suggestions'

vi.mock('../../platform/log')
vi.mock('../../location/position')

const reply = { ideas: [], presets: [], daylight: 'day' }

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(getCurrentCoords).mockResolvedValue({ coords: { lat: 1, lng: 2 }, source: 'ip' })
})

test('suggestions are asked for every ten minutes, and at once in another language', async () => {
  const call = vi.spyOn(api, 'seasonalSuggestions').mockResolvedValue(reply)
  await Promise.all([refreshSuggestions('en'), refreshSuggestions('en')])
  await refreshSuggestions('en')
  expect(call.mock.calls).toEqual([[1, 2, 'en']])
  await refreshSuggestions('he')
  expect(call).toHaveBeenLastCalledWith(1, 2, 'he')

  vi.advanceTimersByTime(10 * 60_000)
  const last = keptSuggestions.get().en
  call.mockRejectedValueOnce(new Error('offline'))
  await refreshSuggestions('en')
  expect(keptSuggestions.get().en).toBe(last)
  await refreshSuggestions('en')
  expect(keptSuggestions.get().en).not.toBe(last)
})

test('a reply without half its fields, or with presets that nobody could read, does no harm', async () => {
  const broken = {
    presets: [
      { id: 'a', label: 'Tea' },
      { id: 'b', label: 'Tea', description: '' },
    ],
  }
  vi.spyOn(api, 'seasonalSuggestions').mockResolvedValue(broken as never)
  await refreshSuggestions('fr')
  expect(keptSuggestions.get().fr?.suggestions).toEqual({
    ideas: [],
    presets: [broken.presets[1]],
    daylight: 'day',
  })
})
