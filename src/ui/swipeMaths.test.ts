import { expect, test } from 'vitest'
import { arrowState, itemDirection, scrollTargetX } from './scrollMaths'
import { ALL_FEEDS, adjacentFeed, feedOrder, resistedOffset, swipeStep } from './swipeMaths'

test.each([
  ['just too short', -79, 0, false, null],
  ['far enough', -80, 0, false, 'next'],
  ['far enough, from right to left', -80, 0, true, 'prev'],
  ['short and fast', -20, -600, false, 'next'],
  ['thrown back', -20, 600, false, null],
  ['not moved', 0, 600, false, null],
])('a swipe over 400 points: %s', (_, dx, vx, rtl, expected) => {
  expect(swipeStep(dx, vx, 400, rtl)).toBe(expected)
})

test.each([
  [10, 5.4],
  [100, 46.48],
  [-100, -46.48],
  [182, 75],
  [1000, 75],
])('a blocked drag of %d is drawn at %d', (dx, expected) => {
  expect(resistedOffset(dx, false)).toBeCloseTo(expected, 1)
  expect(resistedOffset(dx, true)).toBe(dx)
})

test('the neighbour of a feed: another one, the one without a filter, or none', () => {
  const order = feedOrder([{ key: 'a' }, { key: 'b' }])
  expect(adjacentFeed(order, 'a', 'prev')).toBe(ALL_FEEDS)
  expect(adjacentFeed(order, ALL_FEEDS, 'next')).toBe('a')
  expect(adjacentFeed(order, ALL_FEEDS, 'prev')).toBeUndefined()
  expect(adjacentFeed(order, 'b', 'next')).toBeUndefined()
  expect(adjacentFeed(order, 'gone', 'next')).toBeUndefined()
})

test.each([
  [-20, false, true],
  [3, false, true],
  [5, true, true],
  [597, true, false],
  [700, true, false],
])('arrows at %d of 600', (x, left, right) => {
  expect(arrowState({ x, contentWidth: 1000, viewportWidth: 400 })).toEqual({ left, right })
})

test('an arrow scrolls most of a page, not past the end', () => {
  const at = (x: number) => ({ x, contentWidth: 1000, viewportWidth: 400 })
  expect([0, 320].map(x => scrollTargetX(at(x), 'right'))).toEqual([320, 600])
  expect([600, 100].map(x => scrollTargetX(at(x), 'left'))).toEqual([280, 0])
  expect(arrowState({ x: 0, contentWidth: 404, viewportWidth: 400 })).toEqual({ left: false, right: false })
})

test('items are turned around only against the layout', () => {
  expect([itemDirection(true, false), itemDirection(false, true), itemDirection(true, true)]).toEqual([
    'row-reverse',
    'row-reverse',
    'row',
  ])
})
