import { expect, test } from 'vitest'
import { formatCountdown, retryAtMs, secondsUntil } from './countdown'

const NOW = Date.parse('2026-05-01T10:00:00Z')

test.each([
  ['the time wins over the seconds', { retry_at: '2026-05-01T10:15:00Z' }, 30, NOW + 900_000],
  ['a time that is none', { retry_at: 'soon' }, 30, NOW + 30_000],
  ['seconds alone', undefined, 5, NOW + 5000],
  ['0 seconds say nothing', undefined, 0, null],
  ['nothing at all', null, undefined, null],
])('retryAtMs: %s', (_, details, retryAfter, expected) => {
  expect(retryAtMs(details, retryAfter, NOW)).toBe(expected)
})

test('secondsUntil is 0 only when the time has come', () => {
  expect([NOW + 1, NOW, NOW - 5000, null].map(at => secondsUntil(at, NOW))).toEqual([1, 0, 0, 0])
})

test.each([
  [0, '00:00'],
  [59.9, '00:59'],
  [65, '01:05'],
  [6000, '100:00'],
  [-5, '00:00'],
])('formatCountdown(%d)', (seconds, expected) => {
  expect(formatCountdown(seconds)).toBe(expected)
})
