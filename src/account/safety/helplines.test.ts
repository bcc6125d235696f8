import { expect, test } from 'vitest'
import { helplinesFor } from './helplines'

test.each([
  ['nobody knows where', undefined, ['tel:1201', 'https://sahar.org.il']],
  ['Israel in small letters', 'il', ['tel:1201', 'https://sahar.org.il']],
  ['a country with a line of its own', 'de', ['tel:08001110111']],
  ['any other country', 'JP', ['https://findahelpline.com']],
  ['an empty country', '', ['https://findahelpline.com']],
])('helplinesFor: %s', (_, country, expected) => {
  expect(helplinesFor(country).map(line => line.href)).toEqual(expected)
})
