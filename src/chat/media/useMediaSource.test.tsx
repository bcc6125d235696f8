import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { tellComeback } from '../../ui/comeback'
import { useMediaSource } from './useMediaSource'

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

let media: ReturnType<typeof useMediaSource>
const Photo = () => {
  media = useMediaSource({ roomId: 'room', messageId: 'photo' })
  return null
}

test('a photo that got lost on its way is asked for again, after a while and when the line is back', async () => {
  vi.useFakeTimers()
  await act(async () => createRoot(document.createElement('div')).render(<Photo />))
  for (const waitMs of [4000, 8000, 16_000, 32_000]) {
    await act(async () => media.failed())
    await act(async () => vi.advanceTimersByTime(waitMs - 1))
    expect(media.source).toBe('failed')
    await act(async () => vi.advanceTimersByTime(1))
    expect(media.source).toMatchObject({ uri: expect.stringContaining('/media/photo') })
  }
  await act(async () => media.failed())
  await act(async () => vi.advanceTimersByTime(3_600_000))
  expect(media.source).toBe('failed') // it is gone
  await act(async () => tellComeback())
  expect(media.source).not.toBe('failed')
})
