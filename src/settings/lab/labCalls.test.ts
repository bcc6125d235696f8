import { expect, test } from 'vitest'
import { describeSide, jwtSubject, looksLikeRefreshToken } from './labCalls'

test.each([
  ['live', { kind: 'live' }],
  ['pin_gateway-7', { kind: 'pinned', server: 'gateway-7' }],
  ['pin_gateway', { kind: 'pinned', server: 'gateway' }],
  ['pin_gateway-123', { kind: 'unknown' }],
  ['pin_other', { kind: 'unknown' }],
  [null, { kind: 'unknown' }],
])('the side %s', (side, expected) => {
  expect(describeSide(side)).toEqual(expected)
})

test.each([
  ['a'.repeat(19), false],
  ['a'.repeat(20), true],
  [`${'a'.repeat(20)}=`, false],
  [`${'a'.repeat(10)} ${'a'.repeat(10)}`, false],
  ['a'.repeat(201), false],
])('%s as a refresh token: %s', (text, expected) => {
  expect(looksLikeRefreshToken(text)).toBe(expected)
})

test('whose token it is', () => {
  const token = (claims: object) => `x.${btoa(JSON.stringify(claims))}.y`
  const id = '0b7f8d8e-3c1d-4a53-9a0e-5f0c8a6f1b2d'
  expect([token({ sub: id }), token({ sub: 'me' }), 'x.y', ''].map(jwtSubject)).toEqual([
    id,
    null,
    null,
    null,
  ])
})
