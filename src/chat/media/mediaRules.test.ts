import { expect, test } from 'vitest'
import {
  bubbleBox,
  COVER_ASPECT,
  centerCrop,
  clipLength,
  fitInside,
  mediaErrorOf,
  mimeOf,
  timeLabel,
  videoRoute,
} from './mediaRules'

const size = (width: number, height: number) => ({ width, height })

test.each([
  ['a large photo', size(4000, 3000), size(1024, 768)],
  ['upright', size(3000, 4000), size(768, 1024)],
  ['a thread keeps a pixel', size(1, 4000), size(1, 1024)],
  ['small enough', size(1024, 600), null],
  ['of unknown size', size(0, 3000), null],
])('fitInside: %s', (_, given, expected) => expect(fitInside(given)).toEqual(expected))

test.each([
  ['too high', size(4000, 3000), { originX: 0, originY: 375, width: 4000, height: 2250 }],
  ['too wide', size(3000, 1000), { originX: 611, originY: 0, width: 1778, height: 1000 }],
  ['close enough', size(1920, 1080), null],
  ['of unknown size', size(0, 0), null],
])('centerCrop: %s', (_, given, expected) => expect(centerCrop(given, COVER_ASPECT)).toEqual(expected))

test.each([
  ['a wide one is cut', size(4000, 1000), size(220, 110)],
  ['a high one is cut', size(1000, 4000), size(110, 220)],
  ['upright', size(1080, 1920), size(124, 220)],
  ['of unknown size', size(0, 0), size(220, 220)],
  ['sizes that are no numbers', size(Number.NaN, 10), size(220, 220)],
])('bubbleBox: %s', (_, given, expected) => expect(bubbleBox(given)).toEqual(expected))

const MB = 1024 * 1024
test.each([
  ['a little over the time', 30_500, 10 * MB, 'send', 'send'],
  ['too long', 30_501, 10 * MB, 'trim', 'too_long_update'],
  ['too large', 20_000, 60 * MB, 'trim', 'file_too_large'],
  ['both', 60_000, 60 * MB, 'trim', 'too_long_update'],
  ['nothing is known', null, null, 'send', 'send'],
])('videoRoute: %s', (_, ms, bytes, withTrimmer, without) => {
  expect([videoRoute(ms, bytes, true), videoRoute(ms, bytes, false)]).toEqual([withTrimmer, without])
})

test.each([
  ['a reason', 'media_rejected', 'animated', 422, 'animated'],
  ['the reason as the code', 'too_long', undefined, 422, 'too_long'],
  ['no reason that we know', 'media_rejected', 'haunted', 422, null],
  ['a reason that is no text', 'media_rejected', { file: 'missing' }, 422, null],
  ['something in front of the server', 'unknown_error', undefined, 413, 'file_too_large'],
  ['no connection', 'network_error', undefined, 0, null],
])('mediaErrorOf: %s', (_, code, details, status, expected) =>
  expect(mediaErrorOf(code, details, status)).toBe(expected),
)

test('moments are cut, lengths rounded and never nothing', () => {
  expect([0, 30_000, 59_999, 61_999].map(timeLabel)).toEqual(['0:00', '0:30', '0:59', '1:01'])
  expect([null, 0, 1499, 1500, 59_600].map(clipLength)).toEqual(['0:01', '0:01', '0:01', '0:02', '1:00'])
})

test.each([
  ['IMG_1.HEIC', false, 'image/heic'],
  ['content://media/5', false, 'image/jpeg'],
  ['a.b.webp?size=2', false, 'image/webp'],
  ['film.mov', true, 'video/quicktime'],
  ['blob:http://localhost/1', true, 'video/mp4'],
])('mimeOf %s', (name, isVideo, expected) => expect(mimeOf(name, isVideo)).toBe(expected))
