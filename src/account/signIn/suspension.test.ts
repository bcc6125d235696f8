import { expect, test } from 'vitest'
import { ApiError } from '../../services/client'
import { appealLength, appealState, canSubmitAppeal, suspensionFrom } from './suspension'

const refusal = (body: object, code = 'user_inactive') => new ApiError(403, code, undefined, undefined, body)
const token = { suspended: true, appeal_token: 'a1' }

test.each([
  ['a deactivated account', refusal({ appeal_token: 'a1' })],
  ['no token to appeal with', refusal({ suspended: true, appeal_token: '' })],
  ['another refusal', refusal(token, 'email_not_allowed')],
  ['no reply at all', new Error('network')],
  ['nothing', undefined],
])('no suspension: %s', (_, error) => {
  expect(suspensionFrom(error)).toBeNull()
})

test('a suspension with all it may carry, and with an end that is no date', () => {
  const appeal = { status: 'rejected', response: 'No.' }
  expect(suspensionFrom(refusal({ ...token, appeal, suspended_until: '2026-03-07T09:05:00Z' }))).toEqual({
    appealToken: 'a1',
    appeal,
    until: new Date('2026-03-07T09:05:00Z'),
  })
  expect(suspensionFrom(refusal({ ...token, suspended_until: 'soon' }))).toEqual({
    appealToken: 'a1',
    appeal: null,
    until: null,
  })
})

test.each([
  ['an open one waits, whatever the server allows', 'open', true, 'open'],
  ['approved', 'approved', false, 'approved'],
  ['rejected, with another try', 'rejected', true, 'form'],
  ['rejected for good', 'rejected', false, 'rejected'],
  ['none yet', null, true, 'form'],
  ['none, and none allowed', null, false, 'none'],
] as const)('appealState: %s', (_, status, canAppeal, expected) => {
  expect(appealState(status && { status }, canAppeal)).toBe(expected)
})

test('blanks around an appeal do not count', () => {
  expect(appealLength('  nine char ')).toBe(9)
  expect(['  nine char ', 'ten letter', 'x'.repeat(1000), 'x'.repeat(1001)].map(canSubmitAppeal)).toEqual([
    false,
    true,
    true,
    false,
  ])
})
