import { expect, test } from 'vitest'
import { chatClosingIn } from './closing'

const NOW = Date.parse('2026-03-07T12:00:00.000Z')

test.each([
  ['the activity still runs', 12 * 60 + 1, null],
  ['it has just ended', 12 * 60, 720],
  ['almost two hours are left', 119, 119],
  ['a part of a minute counts as one', 1 / 3, 1],
  ['the time has come', 0, null],
  ['the time has passed', -5, null],
])('chatClosingIn: %s', (_, minutes, expected) => {
  const expires_at = new Date(NOW + minutes * 60_000).toISOString()
  expect(chatClosingIn({ expires_at }, NOW)).toBe(expected)
  expect(chatClosingIn({ expires_at, kind: 'direct' }, NOW)).toBeNull()
})

test('chatClosingIn: a time that can’t be read', () => {
  expect(chatClosingIn({ expires_at: 'soon' }, NOW)).toBeNull()
})
