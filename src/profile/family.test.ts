import { expect, test } from 'vitest'
import { childInputs, sameChildren } from './family'

test.each([
  [
    ['0', '00', '07', '18'],
    [0, 0, 7, 18],
  ],
  [['3', ''], null],
  [['19'], null],
  [[], []],
])('the ages %j', (texts, expected) => {
  const rows = texts.map((ageText, i) => ({ id: String(i), ageText }))
  expect(childInputs(rows)?.map(({ age }) => age) ?? null).toEqual(expected)
})

test('the order of the children counts', () => {
  expect(sameChildren([{ age: 3 }, { age: 5 }], [{ age: 5 }, { age: 3 }])).toBe(false)
  expect(sameChildren([{ age: 3 }, { age: 5 }], [{ age: 3 }, { age: 5 }])).toBe(true)
})
