import { expect, test } from 'vitest'
import {
  type LatLng,
  offsetPixelPath,
  offsetRouteAtZoom,
  projectLL,
  unprojectLL,
  zoomForRegion,
} from './mercator'

test('points come back from the projection', () => {
  const { x, y } = projectLL([0, 0], 0)
  expect([x, y]).toEqual([128, 128])
  const [lat, lng] = unprojectLL(projectLL([32.08, 34.78], 14), 14)
  expect(lat).toBeCloseTo(32.08, 9)
  expect(lng).toBeCloseTo(34.78, 9)
  expect(projectLL([90, 0], 3).y).toBeCloseTo(0, 1) // the pole would be infinitely far
})

test('a region as wide as the world fills one tile at zoom 0', () => {
  expect(zoomForRegion(360, 256)).toBe(0)
  expect(zoomForRegion(0.05, 360)).toBeCloseTo(13.31, 2)
})

test.each([
  [
    'eastwards: to the north',
    [
      [0, 0],
      [10, 0],
    ],
    3,
    [
      [0, -3],
      [10, -3],
    ],
  ],
  [
    'the other way: to the south',
    [
      [10, 0],
      [0, 0],
    ],
    3,
    [
      [10, 3],
      [0, 3],
    ],
  ],
  [
    'round a corner by the same distance',
    [
      [0, 0],
      [10, 0],
      [10, 10],
    ],
    10,
    [
      [0, -10],
      [17.07, -7.07],
      [20, 10],
    ],
  ],
  [
    'a point given twice',
    [
      [0, 0],
      [0, 0],
      [10, 0],
    ],
    3,
    [
      [0, 0],
      [0, -3],
      [10, -3],
    ],
  ],
  ['a single point', [[5, 5]], 3, [[5, 5]]],
])('offsetPixelPath: %s', (_, points, offset, expected) => {
  const moved = offsetPixelPath(
    points.map(([x, y]) => ({ x: x!, y: y! })),
    offset,
  )
  expect(moved.map(({ x, y }) => [Number(x.toFixed(2)) + 0, Number(y.toFixed(2)) + 0])).toEqual(expected)
})

test('lanes keep their distance on the screen at every zoom', () => {
  const street: LatLng[] = [
    [32, 34.8],
    [32, 34.81],
  ]
  for (const zoom of [12, 16.5]) {
    const left = projectLL(offsetRouteAtZoom(street, 3, zoom)[0]!, zoom)
    const right = projectLL(offsetRouteAtZoom(street, -3, zoom)[0]!, zoom)
    expect(right.y - left.y).toBeCloseTo(6, 5)
  }
  expect(offsetRouteAtZoom(street, 0, 16)).toEqual(street)
})
