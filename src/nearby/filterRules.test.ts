import { expect, test } from 'vitest'
import { categoryCounts, categoryOf, inCategory } from './kinds/categories'
import { dynamicRangeM, roundUpM, withinRange } from './ranges'

const of = (activity_type: string, intent_category?: 'community_volunteer' | 'volunteer') => ({
  activity_type,
  intent_category,
})

test.each([
  [of('coffee', 'community_volunteer'), 'community'],
  [of('community', 'volunteer'), 'community'],
  [of('coffee', 'volunteer'), 'volunteer'],
  [of('walk'), 'walk'],
  [of('underwater chess'), 'custom'],
])('categoryOf %o: %s', (activity, category) => {
  expect(categoryOf(activity)).toBe(category)
})

test('categories are counted, the most frequent first, others last among equals', () => {
  const items = ['walk', 'yodel', 'coffee', 'hike', 'walk', 'juggle', 'hike', 'coffee', 'hike'].map(type =>
    of(type),
  )
  expect(categoryCounts(items).map(({ key, count }) => `${key} ${count}`)).toEqual([
    'hike 3',
    'coffee 2',
    'walk 2',
    'custom 2',
  ])
  expect([inCategory(items, 'custom').length, inCategory(items, null).length]).toEqual([2, 9])
})

test('a range keeps what lies on its edge, and what has no distance', () => {
  const items = [{ id: 'near' }, { id: 'edge' }, { id: 'far' }, { id: 'unknown' }]
  const distances = new Map([
    ['near', 10],
    ['edge', 20_000],
    ['far', 20_001],
  ])
  expect(withinRange(items, distances).map(({ id }) => id)).toEqual(['near', 'edge', 'unknown'])
  expect([
    dynamicRangeM(items, distances),
    dynamicRangeM(items, distances, Number.POSITIVE_INFINITY),
  ]).toEqual([20_000, 20_001])
  expect(dynamicRangeM(items, new Map())).toBeNull()
  expect([0, 1, 100, 1901].map(roundUpM)).toEqual([0, 100, 100, 2000])
})
