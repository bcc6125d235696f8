import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { initI18n } from '../i18n/i18n'
import { Button } from './Button'
import { CheckRow } from './CheckRow'
import { RemoveButton } from './RemoveButton'
import { SentForm, useOff } from './sentForm'

vi.mock('../platform/fonts', () => ({ MaterialCommunityIcons: () => null }))
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
beforeAll(initI18n)
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function Control() {
  const { disabled, isPale } = useOff()
  return isPale ? 'pale' : disabled ? 'locked' : 'open'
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

test('what was sent with a form can neither be changed nor taken out of it', async () => {
  const page = document.createElement('div')
  const root = createRoot(page)
  const press = vi.fn()
  const pressAll = async (isSent: boolean) => {
    press.mockClear()
    await act(async () =>
      root.render(
        <SentForm value={isSent}>
          <Button label="Add" onPress={() => press('button')} />
          <RemoveButton label="Remove" onPress={() => press('remove')} />
          <CheckRow label="Friends" checked onToggle={() => press('check')} />
        </SentForm>,
      ),
    )
    await act(async () => {
      for (const control of page.querySelectorAll<HTMLElement>('[role]')) control.click()
    })
    return press.mock.calls.flat()
  }
  expect(await pressAll(false)).toEqual(['button', 'remove', 'check'])
  expect(await pressAll(true)).toEqual([])
  await act(async () => root.unmount())
})
