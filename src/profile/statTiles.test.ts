import { expect, test } from 'vitest'
import { statTiles } from './statTiles'

test.each([
  [0.875, '88%', 'punctualityOf'],
  [0.125, '13%', 'punctualityOf'],
  [0, '0%', 'punctualityOf'],
  [null, '–', 'punctualityNew'],
  [undefined, '–', 'punctualityNew'],
])('a punctuality of %s reads %s', (score, display, sub) => {
  const stats = {
    friends: 2,
    hosted: 1,
    people_came: 5,
    punctuality: { score: score as number | null, detected: 8 },
    shares: 0,
    badges: [],
  }
  const tile = statTiles(stats).find(({ key }) => key === 'punctuality')
  expect(tile).toMatchObject({ display, sub: { key: sub } })
})
