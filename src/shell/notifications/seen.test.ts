import { beforeEach, expect, test } from 'vitest'
import { loadSeen, markSeen, parseSeen, withSeen } from './seen'

const numbers = Array.from({ length: 101 }, (_, n) => `b${n}`)

test.each([
  ['nothing stored', null, []],
  ['no list', '{"a":1}', []],
  ['no JSON', '[', []],
  ['ids that are none', JSON.stringify(['a', '', 7, 'x'.repeat(81), 'b']), ['a', 'b']],
  ['too many', JSON.stringify(numbers), numbers.slice(1)],
])('parseSeen: %s', (_, text, seen) => {
  expect(parseSeen(text)).toEqual(seen)
})

test('an id that is seen again moves to the end', () => {
  expect(withSeen(['a', 'b', 'c'], 'a')).toEqual(['b', 'c', 'a'])
})

beforeEach(() => localStorage.clear())

test('two that are closed at once are both kept', async () => {
  void markSeen('mevra.broadcastsSeen', 'a')
  void markSeen('mevra.broadcastsSeen', 'b')
  expect(await loadSeen('mevra.broadcastsSeen')).toEqual(['a', 'b'])
})
