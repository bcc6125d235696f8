import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { useTurn } from './openWindows'

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const Window = ({ name, isWanted }: { name: string; isWanted: boolean }) => (useTurn(isWanted) ? name : '')

test('windows that come by themselves wait for whoever is writing, and then for each other', async () => {
  vi.useFakeTimers()
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  const page = document.createElement('div')
  const root = createRoot(page)
  const openAfter = async (ms: number, ...wanted: string[]) => {
    await act(async () =>
      root.render(
        ['map', 'news'].map(name => <Window key={name} name={name} isWanted={wanted.includes(name)} />),
      ),
    )
    await act(async () => vi.advanceTimersByTime(ms))
    return page.textContent
  }
  expect(await openAfter(5000, 'map', 'news')).toBe('')
  field.blur()
  expect(await openAfter(500, 'map', 'news')).toBe('map')
  expect(await openAfter(1000, 'news')).toBe('news')
  await act(async () => root.unmount())
  vi.useRealTimers()
})
