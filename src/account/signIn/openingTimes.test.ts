import { expect, test } from 'vitest'
import { ApiError } from '../../services/client'
import { waiting } from '../codeWaits'
import { openingAfter, openingWaits } from './openingTimes'

const NOW = Date.parse('2026-05-01T10:00:00Z')
const details = { retry_at: '2026-05-01T10:15:00Z' }

test.each([
  ['as the server says', '30', 30],
  ['0 counts as missing', '0', 60],
  ['no number', 'soon', 60],
  ['missing', undefined, 60],
])('the first wait for another code: %s', (_, resendIn, seconds) => {
  expect(waiting(openingWaits({ resendIn }, NOW), NOW).resend).toBe(seconds)
})

test.each([
  ['a code was sent a moment ago', new ApiError(429, 'otp_cooldown', undefined, 12), { resend: 12 }],
  ['the same, without a time', new ApiError(429, 'otp_cooldown'), { resend: 60 }],
  ['locked', new ApiError(429, 'otp_locked', details), { lock: 900 }],
  ['too many codes', new ApiError(429, 'otp_rate_limited', undefined, 300), { resend: 300, isLimited: true }],
])('a refused code that leads to the code screen all the same: %s', (_, error, expected) => {
  const opening = openingAfter(error, NOW)
  expect(opening && waiting(openingWaits(opening, NOW), NOW)).toMatchObject(expected)
})

test.each([
  ['locked, nobody knows until when', new ApiError(429, 'otp_locked')],
  ['too fast', new ApiError(429, 'rate_limited', undefined, 10)],
  ['no connection', new ApiError(0, 'network_error')],
])('a refused code that is told on the sign-in screen: %s', (_, error) => {
  expect(openingAfter(error, NOW)).toBeNull()
})
