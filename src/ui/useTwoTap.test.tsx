import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type TwoTapOptions, useTwoTaps } from './useTwoTap'

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

let taps: ReturnType<typeof useTwoTaps<string>>
function Row(options: TwoTapOptions) {
  taps = useTwoTaps<string>(options)
  return null
}

type Press = [target: string, afterMs: number]

test.each<[string, TwoTapOptions, Press[], string[], string | null]>([
  [
    'a second press does it',
    {},
    [
      ['a', 0],
      ['a', 400],
    ],
    ['a'],
    null,
  ],
  [
    'a double tap only asks',
    {},
    [
      ['a', 0],
      ['a', 100],
    ],
    [],
    'a',
  ],
  [
    'one question at a time',
    {},
    [
      ['a', 0],
      ['b', 400],
    ],
    [],
    'b',
  ],
  [
    'a question lapses',
    {},
    [
      ['a', 0],
      ['a', 6000],
    ],
    [],
    'a',
  ],
  [
    'unless it is to stay',
    { lapses: false },
    [
      ['a', 0],
      ['a', 600_000],
    ],
    ['a'],
    null,
  ],
])('%s', async (_, options, presses, done, stillAsked) => {
  const actions: string[] = []
  await act(async () => createRoot(document.createElement('div')).render(<Row {...options} />))
  for (const [target, afterMs] of presses) {
    await act(() => vi.advanceTimersByTimeAsync(afterMs))
    await act(async () => taps.press(target, () => actions.push(target)))
  }
  expect([actions, taps.asked]).toEqual([done, stillAsked])
  await act(async () => taps.cancel())
  expect(taps.asked).toBeNull()
})
