import { expect, test } from 'vitest'
import { needsReroute } from './needsReroute'
import { routeColor } from './routeColors'
import { etaMinutes, routeLines } from './routeLines'

const METRE = 180 / (Math.PI * 6_371_000) // in degrees of latitude

test('the nearest comes first, and the user before who is as near', () => {
  const at = (userId: string, lat: number) => ({
    userId,
    name: userId,
    position: { lat, lng: 0 },
    isMe: userId === 'me',
  })
  const lines = routeLines({ lat: 0, lng: 0 }, [at('far', 1), at('noa', 0.5), at('me', 0.5), at('near', 0.1)])
  expect(lines.map(({ userId }) => userId)).toEqual(['near', 'me', 'noa', 'far'])
  expect(Math.round(lines[3]!.distanceM)).toBe(111195)
})

test.each([
  ['never asked for', null, 0, true],
  ['neither far nor long ago', 149.9, 179_999, false],
  ['150 m on', 150.1, 0, true],
  ['three minutes old', 0, 180_000, true],
])('a new route for one that is %s', (_, movedM, ageMs, expected) => {
  const mark = movedM === null ? null : { from: { lat: 0, lng: 0 }, at: 1000 }
  expect(needsReroute(mark, { lat: (movedM ?? 0) * METRE, lng: 0 }, 1000 + ageMs)).toBe(expected)
})

test('minutes are rounded, and never none', () => {
  expect([0, 89, 90, 150].map(etaMinutes)).toEqual([1, 1, 2, 3])
})

test('there is a colour for every place in the list', () => {
  expect([0, 12, 13, -1].map(routeColor)).toEqual(['#3B82F6', '#3B82F6', '#F97316', '#A16207'])
})
