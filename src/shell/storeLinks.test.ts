import { expect, test } from 'vitest'
import { storeLinks } from './storeLinks'

test.each([
  ['a.b', 'market://details?id=a.b'],
  ['1a.b', undefined],
  ['a', undefined],
  ['a.b&x=y', undefined],
  [null, undefined],
])('the store page of %s', (androidPackage, expected) => {
  expect(storeLinks('android', { androidPackage })?.primary).toBe(expected)
})
