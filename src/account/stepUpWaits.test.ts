import { expect, test } from 'vitest'
import type { StepUpFailure } from './stepUp'
import { waitsAfter } from './stepUpWaits'

const NOW = 1_000_000
const before = { resendAt: NOW + 20_000, lockUntil: null, attemptsLeft: 2 }

test.each<[string, StepUpFailure, object]>([
  ['a wrong code', { kind: 'invalid', attemptsLeft: 1 }, { ...before, attemptsLeft: 1 }],
  ['an expired one can be replaced at once', { kind: 'expired' }, { resendAt: null, attemptsLeft: null }],
  [
    'a lock replaces the count of attempts',
    { kind: 'locked', retryAfter: 60 },
    { lockUntil: NOW + 60_000, attemptsLeft: null },
  ],
  ['too many codes', { kind: 'rate_limited', retryAfter: 30 }, { resendAt: NOW + 30_000 }],
  ['no network changes nothing', { kind: 'other' }, before],
])('waitsAfter: %s', (_, failure, expected) => {
  expect(waitsAfter(before, failure, NOW)).toMatchObject(expected)
})
