import { expect, test } from 'vitest'
import type { Translate } from '../i18n/i18n'
import { en } from '../i18n/locales/en'
import { ApiError } from './client'
import { errorMessage } from './errorMessage'

const keyOf = ((key: string) => key) as Translate
const refusal = (code: string, details?: unknown) => new ApiError(400, code, details)

test.each([
  ['no reply', new ApiError(0, 'network_error', { failure: 'tls' }), 'errors.network_error'],
  ['a destination out of reach', refusal('invalid_destination'), 'errors.destination_too_far'],
  [
    'the same among the fields',
    refusal('validation_error', { 'destination.location': 'far' }),
    'errors.destination_too_far',
  ],
  ['another field', refusal('validation_error', { title: 'long' }), 'errors.validation_error'],
  ['no field', refusal('validation_error'), 'errors.validation_error'],
  ['a refused photo', refusal('media_rejected', 'animated'), 'avatar.rejected.animated'],
  ['a refused photo without a known reason', refusal('media_rejected', 'blurry'), 'errors.generic'],
  ['a code that only one screen words', refusal('otp_locked'), 'errors.generic'],
  ['a code of a newer server', refusal('moon_phase'), 'errors.generic'],
  ['a code that every object has', refusal('toString'), 'errors.generic'],
  ['an error of ours', Object.assign(new Error('no'), { code: 'rate_limited' }), 'errors.generic'],
  ['nothing', undefined, 'errors.generic'],
])('errorMessage: %s', (_, error, expected) => {
  expect(errorMessage(keyOf, error)).toBe(expected)
})

test('a refusal that has a text shows it, but for those left out on purpose', () => {
  const codes = Object.keys(en.errors)
  expect(codes.filter(code => errorMessage(keyOf, refusal(code)) === 'errors.generic')).toEqual([
    'generic',
    'service_busy',
    'app_update_required',
    'otp_locked',
    'cannot_block_self',
    'blocked_by_me',
    'not_blocked',
    'destination_too_far',
    'contact_sync_busy',
    'bluetooth_required',
    'signup_limit_reached',
    'wish_limit',
  ])
})
