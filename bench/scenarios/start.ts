import type { Scenario } from '../scenario.ts'

export default {
  title: 'The first screen, signed out',
  situations: {
    'the app': { until: 'Welcome to Mevrando' },
    'an empty one': { app: 'empty', until: 'An empty app' },
  },
} satisfies Scenario
