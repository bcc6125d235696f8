import { expect, test } from 'vitest'
import { ApiError } from '../services/client'
import {
  type CodeWaits,
  countdownsTell,
  NO_WAITS,
  waiting,
  waitsAfterNoCode,
  waitsAfterWrongCode,
} from './codeWaits'

const NOW = Date.parse('2026-05-01T10:00:00Z')
const details = { retry_at: '2026-05-01T10:15:00Z' }
const before: CodeWaits = { ...NO_WAITS, resendAt: NOW + 20_000, attemptsLeft: 2 }
const refusal = (code: string, rest: { details?: unknown; retryAfter?: number } = {}) =>
  new ApiError(400, code, rest.details, rest.retryAfter)

test.each([
  ['one try less', refusal('step_up_invalid', { details: { attempts_left: 1 } }), { attemptsLeft: 1 }],
  [
    'expired: another one can be had at once',
    refusal('step_up_expired'),
    { resendAt: null, attemptsLeft: null },
  ],
  ['locked until a time', refusal('otp_locked', { details }), { lock: { until: NOW + 900_000, tier: 1 } }],
  ['locked, nobody knows until when', refusal('otp_locked'), before],
  ['a lock that lasts a minute', refusal('step_up_locked'), { lock: { until: NOW + 60_000, tier: 1 } }],
  ['too fast says nothing about another code', refusal('rate_limited', { retryAfter: 9 }), before],
  ['no connection', refusal('network_error'), before],
])('after a wrong code: %s', (_, error, expected) => {
  expect(waitsAfterWrongCode(before, error, NOW)).toMatchObject(expected)
})

test.each([
  ['locked', refusal('otp_locked', { details }), { lock: 900 }, true],
  ['too many', refusal('otp_rate_limited', { details }), { resend: 900, isLimited: true }, true],
  ['too soon', refusal('otp_cooldown', { retryAfter: 45 }), { resend: 45, isLimited: false }, false],
  ['too fast, without a time', refusal('rate_limited'), { resend: 30 }, false],
  ['no connection', refusal('network_error'), { resend: 20 }, false],
])('after a refusal to send a code: %s', (_, error, expected, isTold) => {
  const after = waitsAfterNoCode(before, error, NOW)
  expect(waiting(after, NOW)).toMatchObject(expected)
  expect(countdownsTell(before, after)).toBe(isTold)
})

test('a lock ends together with the wait for another code, and is remembered until there is one', () => {
  const locked = waitsAfterWrongCode(before, refusal('otp_locked', { details: { ...details, tier: 2 } }), NOW)
  expect(locked.lock?.tier).toBe(2)
  const end = NOW + 900_000
  expect(waiting(locked, end - 1)).toMatchObject({ lock: 1, resend: 1, isUnlocked: false })
  expect(waiting(locked, end)).toMatchObject({ lock: 0, resend: 0, isUnlocked: true })
})
