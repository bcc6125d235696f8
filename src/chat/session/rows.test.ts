import { expect, test } from 'vitest'
import { type ChatRow, copyOf, type Lists, mayBeCopy, mergeHistory, shownRows, type UnsentRow } from './rows'

const TEN = Date.parse('2026-05-01T10:00:00.000Z')
const at = (seconds: number) => new Date(TEN + seconds * 1000).toISOString()

function row(id: string, seconds: number, more: Partial<ChatRow> = {}): ChatRow {
  return {
    id,
    room_id: 'room',
    sender_id: 'me',
    body: id,
    created_at: at(seconds),
    edited_at: null,
    deleted_at: null,
    expires_at: null,
    state: 'sent',
    ...more,
  }
}
const failed = (id: string, more: Partial<ChatRow> = {}): UnsentRow => ({
  row: row(id, 0, { body: 'hello', state: 'failed', ...more }),
  after: null,
})
const photo = (width: number): Partial<ChatRow> => ({
  body: '📷',
  media: { kind: 'image', width, height: 768 },
})
const video = (width: number, duration_ms: number): Partial<ChatRow> => ({
  body: '🎬',
  media: { kind: 'video', width, height: 960, duration_ms },
})
const ids = (rows: readonly ChatRow[]) => rows.map(({ id }) => id)

test.each([
  ['a little earlier by the server’s clock', row('m', -120, { body: 'hello' }), failed('a'), true],
  ['too early', row('m', -121, { body: 'hello' }), failed('a'), false],
  ['stored late', row('m', 600, { body: 'hello' }), failed('a'), true],
  ['too late', row('m', 601, { body: 'hello' }), failed('a'), false],
  ['another text', row('m', 0, { body: 'hello!' }), failed('a'), false],
  ['there before it was written', row('m', 0, { body: 'hello' }), { ...failed('a'), after: at(0) }, false],
  ['a time that can’t be read', row('m', 0, { body: 'hello', created_at: 'soon' }), failed('a'), false],
  ['the same photo', row('m', 0, photo(1024)), failed('a', photo(1024)), true],
  ['a photo of another size', row('m', 0, photo(1024)), failed('a', photo(768)), false],
  ['a video that was made smaller', row('m', 0, video(540, 4000)), failed('a', video(1080, 4400)), true],
  ['another video', row('m', 0, video(540, 4000)), failed('a', video(540, 9000)), false],
  [
    'a voice message of another length',
    row('m', 0, { body: '🎤', voice: { duration_ms: 9000 } }),
    failed('a', { body: '🎤', voice: { duration_ms: 4000 } }),
    false,
  ],
])('mayBeCopy: %s', (_, message, unsent, expected) => {
  expect(mayBeCopy(message, unsent)).toBe(expected)
})

test.each<[string, UnsentRow[], ChatRow[], string[]]>([
  ['a text whose answer was lost stands there once', [failed('a')], [row('m', 1, { body: 'hello' })], ['m']],
  [
    'of two that are alike, one copy is one of them',
    [failed('a'), failed('b', { state: 'sending' })],
    [row('m', 1, { body: 'hello' })],
    ['a', 'm'],
  ],
  [
    'of two failed photos nobody knows which one has arrived',
    [failed('a', photo(1024)), failed('b', photo(1024))],
    [row('m', 1, photo(1024))],
    ['a', 'b', 'm'],
  ],
  [
    'what failed stays where it was written, also when it is tried again; what is written now is last',
    [
      { row: row('failed', 90, { state: 'failed' }), after: at(1) },
      { row: row('again', 95, { state: 'sending', error: 'service_busy' }), after: at(1) },
      { row: row('sending', -90, { state: 'sending' }), after: at(1) },
    ],
    [row('m1', 1), row('m2', 2)],
    ['m1', 'failed', 'again', 'm2', 'sending'],
  ],
  [
    'what was written before the history was there, and failed, stands below it',
    [{ row: row('failed', 2, { state: 'failed' }), after: null }],
    [row('m1', 1), row('m3', 3)],
    ['m1', 'failed', 'm3'],
  ],
])('%s', (_, unsent, sent, expected) => {
  const lists: Lists<ChatRow> = { sent, unsent, answered: new Set() }
  expect(ids(shownRows(lists, 'me'))).toEqual(expected)
})

const copy = (id: string, seconds = 1) => row(id, seconds, photo(1024))
const lost = (id: string, width = 1024): UnsentRow => ({ ...failed(id, photo(width)), failedAt: TEN })
test.each<[string, UnsentRow[], ChatRow[], string | undefined]>([
  ['one copy of one photo', [], [copy('m')], 'm'],
  ['it may be of another photo', [lost('earlier')], [copy('m')], undefined],
  ['the other photo was refused', [failed('earlier', photo(1024))], [copy('m')], 'm'],
  ['as many copies as photos', [lost('earlier')], [copy('m'), copy('n', 2)], 'm'],
  ['the copy of a photo whose answer came', [], [copy('known')], undefined],
  ['of a photo that looks otherwise', [lost('earlier', 768)], [copy('m')], 'm'],
])('a photo without an answer has arrived: %s', (_, others, sent, expected) => {
  const one = lost('a')
  const lists: Lists = { sent, unsent: [one, ...others], answered: new Set(['known']) }
  expect(copyOf(one, lists)?.id).toBe(expected)
  expect(copyOf(one, { ...lists, answered: new Set(['a']) })).toBeUndefined() // its answer has come
})

test('a page replaces what was shown of its time', () => {
  const replaced = row('photo', 5, { state: 'sending', localUri: 'new.jpg' })
  const sent = [row('old', 1), replaced, row('same', 6), row('deleted', 7), row('live', 9)]
  const page = [row('photo', 5), row('same', 6), row('new', 8)]
  const merged = mergeHistory(sent, page, ({ id }) => ['old', 'live'].includes(id))
  expect(ids(merged)).toEqual(['old', 'photo', 'same', 'new', 'live'])
  expect(merged[1]).toBe(replaced)
  expect(merged[2]).toBe(sent[2]) // and so is not drawn again
})
