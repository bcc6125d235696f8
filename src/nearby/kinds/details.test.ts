import { expect, test } from 'vitest'
import { detailsBelowTitle } from './details'

test.each([
  [
    'the title is the first line',
    'Chess in the park',
    'Chess  in the park!\nI bring the board.',
    'I bring the board.',
  ],
  ['it is all there is', 'Chess in the park', 'Chess in the park', ''],
  [
    'the line says more than the title',
    'Chess in the park',
    'Chess in the park at 7',
    'Chess in the park at 7',
  ],
  ['another title', 'Chess', 'I bring\nthe board.', 'I bring\nthe board.'],
  ['no title', undefined, 'I bring the board.', 'I bring the board.'],
  ['no details', 'Chess', null, ''],
])('detailsBelowTitle: %s', (_, custom_title, description, expected) => {
  expect(detailsBelowTitle({ custom_title, description })).toBe(expected)
})
