import type { Scenario, Situation } from '../scenario.ts'

const FIRST = 'First of all'
const TYPES = ['walk', 'running', 'sports', 'food', 'study', 'beach', 'games', 'hike']

/** The friends' activities are on the screen, and everybody's are asked for. */
const listOf = (count: number): Situation => ({
  user: 'guest',
  prepare: server =>
    server.door('POST /reset', {
      seed: {
        users: ['guest', 'stranger'].map(key => ({ key, profile: { display_name: key } })),
        activities: Array.from({ length: count }, (_, n) => ({
          key: `a${n}`,
          host: 'stranger',
          start_minutes: 45 + n / 10,
          draft: {
            activity_type: TYPES[n % TYPES.length],
            ...(n === 0 && { custom_title: FIRST }),
            lat: 32.0013703 + (n % 10) / 200,
            lng: 34.7327201 + Math.floor(n / 10) / 200,
            destination: { name: 'The corner', lat: 32.0013703 + (n % 10) / 200, lng: 34.74 + n / 2000 },
          },
        })),
      },
    }),
  async ready(page) {
    await page.getByText(FIRST).first().waitFor()
    await page.getByRole('radio', { name: 'Friends only' }).click()
    await page.getByText('Nothing matches').waitFor()
    await page.waitForTimeout(500)
  },
  press: page => page.getByRole('radio', { name: 'Friends only' }).click(),
  until: FIRST,
})

export default {
  title: 'The cards of the Nearby tab',
  situations: { '100 activities': listOf(100), '3 activities': listOf(3) },
} satisfies Scenario
