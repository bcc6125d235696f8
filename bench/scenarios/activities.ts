import type { Scenario, Situation } from '../scenario.ts'

const FIRST = 'First of all'

const after = (finished: number): Situation => ({
  user: 'guest',
  prepare: server =>
    server.door('POST /reset', {
      seed: {
        users: ['guest', 'stranger'].map(key => ({ key, profile: { display_name: key } })),
        activities: [
          { key: 'next', host: 'guest', start_minutes: 60, draft: { custom_title: FIRST } },
          ...Array.from({ length: finished }, (_, n) => ({
            key: `a${n}`,
            host: 'stranger',
            start_minutes: -1440 * (n + 1),
            members: ['guest'],
          })),
        ],
      },
    }),
  press: page => page.getByRole('tab', { name: 'Activities' }).click(),
  until: FIRST,
})

export default {
  title: 'The Activities tab',
  situations: { '200 finished': after(200), none: after(0) },
} satisfies Scenario
