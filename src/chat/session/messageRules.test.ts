import { expect, test } from 'vitest'
import type { ChatReceipt } from '../../services/records/chat'
import { canDeleteForEveryone, canEditMessage, jumboEmojiSize, messageStatus } from './messageRules'
import { applyReaction } from './reactions'

const NOON = Date.parse('2026-05-01T12:00:00.000Z')
const at = (minutes: number) => new Date(NOON + minutes * 60_000).toISOString()
const mine = { sender_id: 'me', created_at: at(0), deleted_at: null }

test.each([
  ['a quarter of an hour old', mine, 15 * 60_000, true, true],
  ['a moment older', mine, 15 * 60_000 + 1, false, true],
  ['an hour old', mine, 60 * 60_000, false, true],
  ['older than that', mine, 60 * 60_000 + 1, false, false],
  ['of somebody else', { ...mine, sender_id: 'other' }, 0, false, false],
  ['deleted', { ...mine, deleted_at: at(0) }, 0, false, false],
  ['a time that can’t be read', { ...mine, created_at: 'soon' }, 0, false, false],
])('may be changed or taken back: %s', (_, message, ageMs, edit, deleted) => {
  expect(canEditMessage(message, 'me', NOON + ageMs)).toBe(edit)
  expect(canDeleteForEveryone(message, 'me', NOON + ageMs)).toBe(deleted)
})

const receipt = (user_id: string, read: number | null, delivered: number | null): ChatReceipt => ({
  user_id,
  read_at: read === null ? null : at(read),
  delivered_at: delivered === null ? null : at(delivered),
})
test.each([
  ['nobody else', [receipt('me', 9, 9)], 'sent'],
  ['one has read it, one only received it', [receipt('a', 0, 0), receipt('b', -5, 1)], 'delivered'],
  ['one has not received it', [receipt('a', 1, 1), receipt('b', null, -1)], 'sent'],
  ['everybody has read it', [receipt('a', 1, null), receipt('b', 0, 0)], 'read'],
])('messageStatus: %s', (_, receipts, expected) => {
  expect(messageStatus(at(0), 'me', receipts)).toBe(expected)
})

test.each([
  ['👍', 48],
  [' 👍🏽 👍 ', 40],
  ['🇮🇱👨‍👩‍👧❤️', 32],
  ['1️⃣', 48],
  ['👍👍👍👍', null],
  ['👍 ok', null],
  ['7', null],
  ['', null],
  [null, null],
])('jumboEmojiSize: %s', (body, expected) => {
  expect(jumboEmojiSize(body)).toBe(expected)
})

test('a reaction moves with its user, and the most used come first', () => {
  const before = [
    { emoji: '❤️', count: 2, user_ids: ['a', 'b'] },
    { emoji: '🔥', count: 1, user_ids: ['c'] },
  ]
  const summary = (emoji: string | null, user: string) =>
    applyReaction(before, user, emoji).map(one => `${one.emoji}${one.count}`)
  expect(summary('🔥', 'me')).toEqual(['❤️2', '🔥2'])
  expect(summary('🔥', 'a')).toEqual(['🔥2', '❤️1'])
  expect(summary('❤️', 'c')).toEqual(['❤️3'])
  expect(summary(null, 'c')).toEqual(['❤️2'])
  expect(before[0]!.user_ids).toEqual(['a', 'b'])
})
