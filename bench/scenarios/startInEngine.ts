import type { Scenario } from '../scenario.ts'

export default {
  title: "The first screen in the phone's own engine",
  situations: {
    'signed in': { app: 'engine', user: 'guest', until: 'Nearby' },
    'signed out': { app: 'engine', until: 'Welcome to Mevrando' },
  },
} satisfies Scenario
