import type { Scenario, Situation } from '../scenario.ts'

const FOUND = 'Zoe'

/** Whom one looks for is too far down to be drawn before. */
const friendsOf = (count: number): Situation => ({
  user: 'guest',
  path: '/buddies',
  prepare(server) {
    const people = Array.from({ length: count }, (_, n) => ({
      key: `f${n}`,
      profile: { display_name: n === count - 1 ? FOUND : `Adam ${n}` },
    }))
    return server.door('POST /seed', { users: people, friends: people.map(({ key }) => ['guest', key]) })
  },
  async ready(page) {
    await page.getByText('Adam', { exact: false }).first().waitFor()
    await page.getByLabel('Search friends').click()
  },
  press: page => page.keyboard.press('z'),
  until: FOUND,
})

export default {
  title: 'A key in the search for friends',
  situations: { '1,000 friends': friendsOf(1000), '20 friends': friendsOf(20) },
} satisfies Scenario
