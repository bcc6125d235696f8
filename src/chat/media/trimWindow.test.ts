import { expect, test } from 'vitest'
import { initialWindow, moveWindow, setWindowEnd, setWindowStart } from './trimWindow'

const part = (start: number, end: number) => ({ start, end })
const first = part(0, 30_000)

test.each([
  ['of a long video the first half minute', initialWindow(45_000), first],
  ['of a short one all of it', initialWindow(20_000), part(0, 20_000)],
  ['before the length is known', initialWindow(0), part(0, 0)],
  ['moved as far as it goes', moveWindow(first, 99_000, 45_000), part(15_000, 45_000)],
  ['moved before the beginning', moveWindow(part(5000, 9000), -9000, 45_000), part(0, 4000)],
  ['the start past the end', setWindowStart(first, 40_000), part(29_000, 30_000)],
  ['the start too far back', setWindowStart(part(15_000, 45_000), 0), part(15_000, 45_000)],
  ['the end past the video', setWindowEnd(part(40_000, 42_000), 60_000, 45_000), part(40_000, 45_000)],
  ['the end too far away', setWindowEnd(part(5000, 9000), 44_000, 45_000), part(5000, 35_000)],
  ['the end before the start', setWindowEnd(part(5000, 9000), 0, 45_000), part(5000, 6000)],
  ['a video of less than a second', setWindowEnd(part(0, 600), 100, 600), part(0, 600)],
])('%s', (_, given, expected) => expect(given).toEqual(expected))
