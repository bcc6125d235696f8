import type { Scenario } from '../scenario.ts'

export default {
  title: 'The first screen, signed in',
  situations: {
    'the app': { user: 'guest', until: 'Nearby' },
    'an empty one': { app: 'empty', until: 'An empty app' },
  },
} satisfies Scenario
