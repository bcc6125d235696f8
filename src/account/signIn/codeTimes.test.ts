import { expect, test } from 'vitest'
import { openingAfter, openingTimes, timesLocked, timesRefused, waiting } from './codeTimes'

const NOW = Date.parse('2026-05-01T10:00:00Z')
const IN_15_MIN = NOW + 900_000
const details = { retry_at: '2026-05-01T10:15:00Z' }
const fresh = openingTimes({ resendIn: '30' }, NOW)

test.each([
  ['as the server says', '30', 30],
  ['0 counts as missing', '0', 60],
  ['no number', 'soon', 60],
  ['missing', undefined, 60],
])('the first wait for another code: %s', (_, resendIn, seconds) => {
  expect(waiting(openingTimes({ resendIn }, NOW), NOW).resend).toBe(seconds)
})

test.each([
  ['a code was sent a moment ago', { code: 'otp_cooldown', retryAfter: 12 }, { resend: 12 }],
  ['the same, without a time', { code: 'otp_cooldown' }, { resend: 60 }],
  ['locked', { code: 'otp_locked', details }, { lock: 900 }],
  ['too many codes', { code: 'otp_rate_limited', retryAfter: 300 }, { resend: 300, isLimited: true }],
])('a refused code that leads to the code screen all the same: %s', (_, error, expected) => {
  const opening = openingAfter(error, NOW)
  expect(opening && waiting(openingTimes(opening, NOW), NOW)).toMatchObject(expected)
})

test.each([
  ['locked, nobody knows until when', { code: 'otp_locked' }],
  ['too fast', { code: 'rate_limited', retryAfter: 10 }],
  ['no connection', { code: 'network_error' }],
])('a refused code that is told on the sign-in screen: %s', (_, error) => {
  expect(openingAfter(error, NOW)).toBeNull()
})

test('a lock ends together with the wait for another code, and is remembered until there is one', () => {
  const locked = timesLocked(fresh, { code: 'otp_locked', details: { ...details, tier: 2 } }, NOW)!
  expect(locked.lock).toEqual({ until: IN_15_MIN, tier: 2 })
  expect(waiting(locked, IN_15_MIN - 1)).toMatchObject({ lock: 1, resend: 1, isUnlocked: false })
  expect(waiting(locked, IN_15_MIN)).toMatchObject({ lock: 0, resend: 0, isUnlocked: true })
})

test('a wrong code, or a lock without an end, locks nothing', () => {
  expect(timesLocked(fresh, { code: 'otp_invalid', details, retryAfter: 30 }, NOW)).toBeNull()
  expect(timesLocked(fresh, { code: 'otp_locked' }, NOW)).toBeNull()
})

test.each([
  ['locked', { code: 'otp_locked', details }, { lock: 900 }, true],
  ['too many codes', { code: 'otp_rate_limited', details }, { resend: 900, isLimited: true }, true],
  ['too soon', { code: 'otp_cooldown', retryAfter: 45 }, { resend: 45, isLimited: false }, false],
  ['no connection', { code: 'network_error' }, { resend: 30 }, false],
])('a refusal to send another code: %s', (_, error, expected, isTold) => {
  const refused = timesRefused(fresh, error, NOW)
  expect(waiting(refused.times, NOW)).toMatchObject(expected)
  expect(refused.isTold).toBe(isTold)
})
