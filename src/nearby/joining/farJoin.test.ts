import { expect, test } from 'vitest'
import { farJoinKm } from './farJoin'

const HERE = { lat: 0, lng: 34.8 }
const north = (km: number) => ({ lat: km / 111.1949, lng: 34.8 })

test.each([
  ['just within reach', north(99.9), null],
  ['a little beyond', north(100.4), 100],
  ['rounded to tens', north(105.1), 110],
  ['no place', null, null],
  ['half a place', { lat: 5 } as typeof HERE, null],
])('farJoinKm: %s', (_, to, expected) => {
  expect(farJoinKm(HERE, to)).toBe(expected)
})
