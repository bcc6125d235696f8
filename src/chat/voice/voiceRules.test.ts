import { expect, test } from 'vitest'
import { formatVoiceDuration, joinTranscript, playFraction } from './voiceRules'

test.each([
  [0, '0:00'],
  [699, '0:01'],
  [29_600, '0:30'],
  [61_000, '1:01'],
  [-5, '0:00'],
])('formatVoiceDuration: %i ms', (ms, expected) => {
  expect(formatVoiceDuration(ms)).toBe(expected)
})

test.each([
  ['half-way', 500, 1000, 0.5],
  ['the file is longer than it was said to be', 1200, 1000, 1],
  ['of unknown length', 500, 0, 0],
])('playFraction: %s', (_, position, duration, expected) => {
  expect(playFraction(position, duration)).toBe(expected)
})

test.each([
  ['only what was still being listened to', [], ' on my way ', 'on my way'],
  ['blank segments are none', ['Hello', ' '], '', 'Hello'],
  ['too long', ['a'.repeat(999)], 'bcd', `${'a'.repeat(999)} `],
])('joinTranscript: %s', (_, segments, interim, expected) => {
  expect(joinTranscript(segments, interim)).toBe(expected)
})
