import type { Scenario, Situation } from '../scenario.ts'

const LAST = 'I come last'

const roomOf = (count: number): Situation => ({
  user: 'guest',
  path: '/friends',
  prepare: server =>
    server.door('POST /seed', {
      chats: [
        {
          room: 'coffee',
          messages: Array.from({ length: count }, (_, n) => ({
            from: n % 3 ? 'host' : 'guest',
            body: n === count - 1 ? LAST : `Message ${n}, as long as many others are`,
            minutes_ago: (count - n) / 60,
          })),
        },
      ],
    }),
  press: page =>
    page
      .getByRole('button', { name: /Coffee/ })
      .first()
      .click(),
  until: LAST,
})

export default {
  title: 'A room opens',
  situations: { '5,000 messages': roomOf(5000), '50 messages': roomOf(50) },
} satisfies Scenario
