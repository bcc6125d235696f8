import type { Clock } from './core/clock'
import type { Codes } from './core/codes'
import type { DevSettings, Ids, Seed } from './core/door'
import type { Faults } from './core/faults'
import type { Http } from './core/http'
import type { People } from './core/people'
import type { Sockets } from './core/sockets'
import type { Activities } from './topics/activities'
import type { Changes } from './topics/changes'
import type { Chats } from './topics/chats'
import type { Friends } from './topics/friends'
import type { Groups } from './topics/groups'
import type { HostOffers } from './topics/hostOffers'
import type { Joining } from './topics/joining'
import type { LiveMeetups } from './topics/liveMeetups'
import type { Places } from './topics/places'
import type { Preferences } from './topics/preferences'
import type { Routes } from './topics/routes'
import type { SecondFactor } from './topics/secondFactor'
import type { StepUp } from './topics/stepUp'
import type { Watchers } from './topics/watchers'
import type { Wishes } from './topics/wishes'

/**
 * One server with all it knows. Several run in one process, so nothing lives in the modules themselves: each
 * part is made for its world and finds the others here.
 */
export interface World {
  /** Where it listens. */
  url: string
  clock: Clock
  settings: DevSettings
  people: People
  codes: Codes
  faults: Faults
  http: Http
  sockets: Sockets

  stepUp: StepUp
  secondFactor: SecondFactor
  preferences: Preferences
  friends: Friends
  groups: Groups
  places: Places
  watchers: Watchers
  activities: Activities
  joining: Joining
  liveMeetups: LiveMeetups
  routes: Routes
  hostOffers: HostOffers
  changes: Changes
  wishes: Wishes
  chats: Chats

  /** A table that a reset empties. */
  keep<T extends { clear(): void } | unknown[]>(table: T): T
  onReset(forget: () => void): void
  /** Each part reads its own share of a seed, in the order in which the parts were made. */
  onSeed(load: (seed: Seed, ids: Ids) => void): void
  reset(seed: Seed): Ids
  seed(seed: Seed): Ids
}
