import { beforeEach, expect, test, vi } from 'vitest'

let popups: typeof import('./popups')
beforeEach(async () => {
  vi.resetModules()
  popups = await import('./popups')
})

type Post = [message: string, at: number]

test.each<[string, Post[], number[]]>([
  [
    'a message that was just shown is dropped, and the time counts from its showing',
    [
      ['a', 0],
      ['a', 1000],
      ['a', 4000],
    ],
    [0, 4000],
  ],
  [
    'another message in between lets it through',
    [
      ['a', 0],
      ['b', 100],
      ['a', 200],
    ],
    [0, 100, 200],
  ],
  [
    'a rare one keeps its own pace, whatever else is shown',
    [
      ['rare', 0],
      ['b', 100],
      ['rare', 29_999],
      ['rare', 30_000],
    ],
    [0, 100, 30_000],
  ],
  ['blanks are no message', [['   ', 0]], []],
  [
    'a clock that is set back silences nothing',
    [
      ['rare', 90_000],
      ['rare', 10_000],
    ],
    [90_000, 10_000],
  ],
])('%s', (_, posts, shown) => {
  const heard = vi.fn()
  popups.subscribePopups(heard)
  const through = posts.filter(([message, at]) => {
    popups.throttleMessage('rare', 30_000)
    return popups.showPopup({ message, tone: 'error' }, at)
  })
  expect(through.map(([, at]) => at)).toEqual(shown)
  expect(heard).toHaveBeenCalledTimes(shown.length)
})

test('the newest host is on top, until it leaves', () => {
  const [root, sheet, other] = [1, 2, 3].map(() => popups.registerPopupHost())
  sheet!.unregister()
  sheet!.unregister()
  expect(popups.isTopPopupHost(other!.id)).toBe(true)
  other!.unregister()
  expect(popups.isTopPopupHost(root!.id)).toBe(true)
})
