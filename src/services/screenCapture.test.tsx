import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { useNoScreenCapture, watchScreenshots } from './screenCapture'

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const blocked = () => __platform.get('screenCapture').blocked

function Screen({ asksForPhone }: { asksForPhone: boolean }) {
  useNoScreenCapture('two-step')
  useNoScreenCapture('phone-verify', asksForPhone)
  return null
}

test('each secret keeps the screen blocked for as long as it is shown', async () => {
  const root = createRoot(document.body)
  await act(async () => root.render(<Screen asksForPhone />))
  expect(blocked()).toEqual(['two-step', 'phone-verify'])
  await act(async () => root.render(<Screen asksForPhone={false} />))
  expect(blocked()).toEqual(['two-step'])
  await act(async () => root.unmount())
  expect(blocked()).toEqual([])
})

test('screenshots are told until the watching stops', () => {
  const taken = vi.fn()
  const stop = watchScreenshots(taken)
  __platform.emit('screenCapture', 'screenshot')
  stop()
  __platform.emit('screenCapture', 'screenshot')
  expect(taken).toHaveBeenCalledOnce()
})
