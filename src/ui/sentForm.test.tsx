import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SentForm, useIsSent, useLooksSent } from './sentForm'

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function Control() {
  const isSent = useIsSent()
  return useLooksSent() ? 'pale' : isSent ? 'locked' : 'open'
}

test.each([
  ['a fast reply: locked, but nothing flickers', 100, ['open', 'locked', 'open', 'locked']],
  ['a slow one shows it', 2000, ['open', 'pale', 'open', 'locked']],
])('%s', async (_, replyMs, expected) => {
  const page = document.createElement('div')
  const root = createRoot(page)
  const show = async (isSent: boolean, forMs = 0) => {
    await act(async () =>
      root.render(
        <SentForm value={isSent}>
          <Control />
        </SentForm>,
      ),
    )
    await act(async () => vi.advanceTimersByTime(forMs))
    return page.textContent
  }
  expect([await show(false), await show(true, replyMs), await show(false), await show(true)]).toEqual(
    expected,
  )
  await act(async () => root.unmount())
})
