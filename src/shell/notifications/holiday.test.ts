import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { i18n } from '../../i18n/i18n'
import { holidayApi } from '../../services/api'
import { holidayValue, loadHoliday, subscribeHoliday } from './holiday'

const purim = { key: 'purim', name: 'Purim', greeting: 'Happy Purim!', icon: 'drama-masks', color: '#AA00FF' }

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2025, 2, 14) })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a holiday is asked for every half hour, and tells only what is new', async () => {
  const asked = vi.spyOn(holidayApi, 'current').mockRejectedValueOnce(new Error('offline'))
  asked.mockImplementation(async () => ({ holiday: { ...purim } }))
  const heard = vi.fn()
  const stop = subscribeHoliday(heard)

  await loadHoliday()
  expect(holidayValue()).toBeNull()
  await Promise.all([loadHoliday(), loadHoliday()]) // a failure does not count
  await loadHoliday()
  expect(asked).toHaveBeenCalledTimes(2)
  expect(heard.mock.calls).toEqual([[purim]])

  await loadHoliday(true)
  vi.advanceTimersByTime(30 * 60 * 1000)
  await loadHoliday()
  expect(asked).toHaveBeenCalledTimes(4)
  expect(heard).toHaveBeenCalledTimes(1)

  i18n.language = 'en' // the greeting is still Hebrew
  await loadHoliday()
  expect(asked).toHaveBeenLastCalledWith('en', expect.anything())
  stop()
})
