import { expect, test, vi } from 'vitest'
import { noteServerFailure, noteServerReached } from '../../services/reachability'
import { watchComebacks } from './comebacks'

vi.mock('../../platform/log')

test('the server is back, and then the line: what is shown is read once for both', async () => {
  vi.useFakeTimers()
  const back = vi.fn()
  const comebacks = watchComebacks(() => false, back)
  noteServerFailure()
  noteServerReached()
  await vi.advanceTimersByTimeAsync(1999)
  comebacks.lineIsBack()
  await vi.advanceTimersByTimeAsync(0)
  expect(back).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(back).toHaveBeenCalledOnce()
  comebacks.stop()
  vi.useRealTimers()
})
