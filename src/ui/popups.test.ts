import { beforeEach, expect, test, vi } from 'vitest'
import type { PopupMessage } from './popups'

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
  ['blanks are no message', [['   ', 0]], []],
  [
    'a clock that is set back silences nothing',
    [
      ['a', 90_000],
      ['a', 10_000],
    ],
    [90_000, 10_000],
  ],
])('%s', (_, posts, shown) => {
  const heard = vi.fn()
  popups.subscribePopups(heard)
  const through = posts.filter(([message, at]) => popups.showPopup({ message, tone: 'error' }, at))
  expect(through.map(([, at]) => at)).toEqual(shown)
  expect(heard).toHaveBeenCalledTimes(shown.length)
})

test('who tries again reads no failure of before, and one that comes again', () => {
  const heard: (string | undefined)[] = []
  popups.subscribePopups(popup => heard.push(popup?.message))
  popups.showError('lost')
  const lost = popups.standingError()
  popups.clearError(lost)
  popups.showError('lost')
  popups.clearError(lost) // another one, of something else
  popups.showPopup({ message: 'saved', tone: 'success' })
  popups.clearError(popups.standingError())
  expect(heard).toEqual(['lost', undefined, 'lost', 'saved'])
})

test('the newest host is on top, until it leaves, and one that is back stands where it stood', () => {
  const [root, sheet, other] = [1, 2, 3].map(() => popups.registerPopupHost())
  sheet!.unregister()
  sheet!.unregister()
  const back = popups.registerPopupHost(sheet!.id)
  expect(popups.isTopPopupHost(other!.id)).toBe(true)
  back.unregister()
  other!.unregister()
  expect(popups.isTopPopupHost(root!.id)).toBe(true)
})

test.each<[string, number | null, boolean, string | undefined]>([
  ['what has just come', 999, true, 'lost'],
  ['what was read there', 1000, true, undefined],
  ['what came while the user was away', null, true, 'lost'],
  ['what the next user would read', 0, false, undefined],
])('a window that closes leaves its message to the host below: %s', (_, readMs, hasOther, expected) => {
  if (hasOther) popups.registerPopupHost()
  popups.registerPopupHost().unregister()
  const heard: (PopupMessage | null)[] = []
  popups.subscribePopups(popup => heard.push(popup))
  popups.showPopup({ message: 'lost', tone: 'error' }, 50_000)
  if (readMs !== null) popups.readPopup(heard[0]!, 5000, 90_000 - readMs)
  popups.passOnPopup(90_000)
  expect(heard.map(popup => popup?.message)).toEqual(['lost', expected])
})

test.each([
  ['never shown yet', undefined, false],
  ['shown just now', 70_001, true],
  ['half a minute ago', 70_000, false],
  ['in the future: the clock was set back', 100_001, false],
])('what is read once in half a minute: %s', (_, shownAt, expected) => {
  expect(popups.throttledOut(shownAt, 30_000, 100_000)).toBe(expected)
})
