import type { Given } from '../pieces/meetupMap.ts'
import type { Scenario } from '../scenario.ts'

const minuteWith = (points: number) => ({
  piece: 'meetupMap',
  given: { people: 5, points } satisfies Given,
})

export default {
  title: 'A minute of a live map, by its script alone',
  situations: { 'roads of 800 points': minuteWith(800), 'roads of 10 points': minuteWith(10) },
} satisfies Scenario
