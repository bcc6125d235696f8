import { expect, test } from 'vitest'
import type { LatLng } from './mercator'
import type { Traveller } from './routeLines'
import { laneLayout, laneOffsetPx, routeGroups, routeOverlay, routesOverlap } from './routeOverlay'

const METRE = 1 / 111_320 // in degrees of latitude

/** Eastwards along the equator, so many metres north of it, with a point each 100 m. */
const street = (points: number, northM = 0, fromM = 0): LatLng[] =>
  Array.from({ length: points }, (_, index) => [northM * METRE, (fromM + index * 100) * METRE])

test.each([
  ['the same street', street(5), street(5), true],
  ['30 m apart', street(5), street(5, 29.9), true],
  ['farther apart', street(5), street(5, 30.1), false],
  ['a long way with two points in common', street(100), street(150, 0, 9800), true],
  ['one point of five', street(5), street(6, 0, 400), true],
  ['one point of six', street(6), street(7, 0, 500), false],
  ['no route at all', street(1), street(5), false],
  ['early on a way that leads far off', street(10, 10, 500), [...street(30), ...street(30, 3000)], true],
  ['between the two ends of such a way', street(10, 1500, 500), [...street(30), ...street(30, 3000)], false],
])('routesOverlap: %s', (_, a, b, expected) => {
  expect(routesOverlap(a, b)).toBe(expected)
  expect(routesOverlap(b, a)).toBe(expected)
})

test('routes with only a third one in common share its lanes', () => {
  const items = [
    { id: 'west', coords: street(10) },
    { id: 'far', coords: street(10, 5000) },
    { id: 'middle', coords: street(14, 0, 700) },
    { id: 'east', coords: street(10, 0, 1800) },
  ]
  expect(routesOverlap(items[0]!.coords, items[3]!.coords)).toBe(false)
  expect(routeGroups(items)).toEqual({
    west: { rank: 0, groupSize: 3 },
    far: { rank: 0, groupSize: 1 },
    middle: { rank: 1, groupSize: 3 },
    east: { rank: 2, groupSize: 3 },
  })
})

test.each([
  [1, 0, 5, 0],
  [2, 6, 5, -3],
  [7, 6, 5, -18],
  [8, 36 / 7, 29 / 7, -18],
  [14, 3, 2.5, -19.5],
])('%i lines side by side', (lines, gapPx, widthPx, firstPx) => {
  const layout = laneLayout(lines)
  expect(layout.gapPx).toBeCloseTo(gapPx)
  expect(layout.widthPx).toBeCloseTo(widthPx)
  expect(laneOffsetPx(0, lines)).toBeCloseTo(firstPx)
  expect(laneOffsetPx(lines - 1, lines)).toBeCloseTo(-firstPx)
})

test('who has no road route gets a straight line outside the lanes', () => {
  const at = (userId: string): Traveller => ({
    userId,
    name: userId,
    isMe: false,
    position: { lat: 0, lng: 0 },
  })
  const lines = routeOverlay(
    [at('noa'), at('dana'), at('omer'), at('ron')],
    { lat: 1, lng: 2 },
    { noa: street(4), omer: street(4), ron: street(1) },
    { noa: '#000000' },
  )
  expect(lines.map(({ userId, color, dashed, width, offsetPx }) => [userId, color, dashed, width, offsetPx]))
    // the others take the colour of their place in the list
    .toEqual([
      ['noa', '#000000', false, 5, -3],
      ['dana', '#F97316', true, 3, 0],
      ['omer', '#10B981', false, 5, 3],
      ['ron', '#EC4899', true, 3, 0],
    ])
  expect(lines[0]!.coords).toEqual([[0, 0], ...street(4)])
  expect(lines[3]!.coords).toEqual([
    [0, 0],
    [1, 2],
  ])
})
