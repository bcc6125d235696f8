import type { Intent } from '../services/records/activities'
import type { Id, Point } from '../services/records/common'
import { type DayPos, dayAt } from './days/startTimes'
import { joinWindowOpen, reachability } from './joining/reach'
import type { KeptCard } from './joining/useKeptCards'
import { type CategoryCount, type CategoryKey, categoryCounts, inCategory } from './kinds/categories'
import {
  type DistanceMap,
  destinationDistances,
  dynamicRangeM,
  HOST_CAP_M,
  hostDistances,
  roundUpM,
  withinRange,
} from './ranges'

const NOW_WINDOW_MS = 60_000
export const CARD_LIMIT = 3

/** The activities that run in it belong to that day. A day may have 23 or 25 hours. */
export function nearbyWindow(now: Date, pos: DayPos): { from: Date; to: Date } {
  if (pos === 'now') return { from: now, to: new Date(now.getTime() + NOW_WINDOW_MS) }
  return { from: dayAt(now, pos), to: dayAt(now, pos + 1) }
}

export interface Distances {
  toDestination: DistanceMap
  toHost: DistanceMap
}

/** Without a position nothing is known, and nothing is too far away. */
export function distancesFrom(position: Point | null, intents: readonly Intent[]): Distances {
  return { toDestination: destinationDistances(intents, position), toHost: hostDistances(intents, position) }
}

export interface Viewer {
  userId: Id
  dismissed: Pick<ReadonlySet<Id>, 'has'>
}

/** What somebody can still join and get to in time. */
export function openActivities(
  intents: readonly Intent[],
  { toDestination, toHost }: Distances,
  { userId, dismissed }: Viewer,
  now: number,
): Intent[] {
  const open = intents.filter(
    intent =>
      intent.user_id !== userId &&
      !dismissed.has(intent.id) &&
      (intent.spots_left ?? 1) > 0 &&
      joinWindowOpen(intent, now) &&
      reachability(toDestination.get(intent.id), intent, now).ok,
  )
  return withinRange(open, toHost, HOST_CAP_M)
}

/** In metres. `live` follows the finger, `committed` is where it was last lifted; null: as far as there is something. */
export interface Range {
  live: number | null
  committed: number | null
}

const AUTOMATIC: Range = { live: null, committed: null }

/** What the user has narrowed the list to. */
export interface Narrowing {
  category: CategoryKey | null
  selectedId: Id | null
  destination: Range
  host: Range
}

export const EVERYTHING: Narrowing = {
  category: null,
  selectedId: null,
  destination: AUTOMATIC,
  host: AUTOMATIC,
}

export function withCategory(narrowing: Narrowing, category: CategoryKey | null): Narrowing {
  return { ...narrowing, category, selectedId: null, destination: AUTOMATIC }
}

/** Selecting again what is selected ends that. */
export function withSelected(narrowing: Narrowing, id: Id): Narrowing {
  return { ...narrowing, selectedId: narrowing.selectedId === id ? null : id, destination: AUTOMATIC }
}

/** For a slider; null: there is nothing to choose. */
export interface RangeValue {
  topM: number | null
  radiusM: number | null
}

export interface Narrowed {
  destination: RangeValue
  host: RangeValue
  /** They stand still while a finger moves a slider. */
  categories: CategoryCount[]
  total: number
  /** The selected one first, else as the server orders them. */
  shown: Intent[]
}

export function narrow(
  open: readonly Intent[],
  { toDestination, toHost }: Distances,
  isLocated: boolean,
  { category, selectedId, destination, host }: Narrowing,
): Narrowed {
  const chosen = inCategory(open, category)
  const farthest = dynamicRangeM(open, toDestination, Number.POSITIVE_INFINITY)
  const topM = farthest === null ? null : roundUpM(farthest)
  const hostTopM = isLocated ? HOST_CAP_M : null

  const selected = chosen.find(({ id }) => id === selectedId)
  const automaticM =
    (selected && toDestination.get(selected.id)) ??
    dynamicRangeM(chosen, toDestination, Number.POSITIVE_INFINITY) ??
    topM
  const upTo = (top: number | null, metres: number | null) =>
    top === null || metres === null ? null : Math.min(metres, top)
  const radiusM = upTo(topM, destination.live ?? (automaticM === null ? null : roundUpM(automaticM)))
  const hostRadiusM = upTo(hostTopM, host.live ?? hostTopM)

  const inRange = (items: readonly Intent[], destinationM: number | null, hostM: number | null) =>
    withinRange(
      withinRange(items, toDestination, destinationM ?? Number.POSITIVE_INFINITY),
      toHost,
      hostM ?? Number.POSITIVE_INFINITY,
    )
  const counted = inRange(open, upTo(topM, destination.committed), upTo(hostTopM, host.committed))
  const counts = categoryCounts(counted)
  const isMissing = category !== null && !counts.some(({ key }) => key === category)
  const shown = inRange(chosen, radiusM, hostRadiusM)
  return {
    destination: { topM, radiusM },
    host: { topM: hostTopM, radiusM: hostRadiusM },
    // the chosen one stays, or nobody could leave it
    categories: isMissing ? [...counts, { key: category, count: 0 }] : counts,
    total: counted.length,
    shown: [...shown.filter(({ id }) => id === selectedId), ...shown.filter(({ id }) => id !== selectedId)],
  }
}

export interface CardFilter
  extends Pick<Narrowing, 'category'>,
    Pick<Viewer, 'userId'>,
    Partial<Pick<Viewer, 'dismissed'>> {
  now: number
}

/**
 * What is listed, and those that the user has asked to join: these stay where they stood, whatever the list has of them,
 * until they are over, or the user has taken them over.
 */
export function cardsOf(
  listed: readonly Intent[],
  kept: readonly KeptCard[],
  { category, userId, dismissed, now }: CardFilter,
): Intent[] {
  const cards = [...listed]
  for (const { intent, place, isJoining } of kept) {
    const { id, user_id, expires_at } = intent
    const isOpen = Date.parse(expires_at) > now && user_id !== userId
    const isWanted = isJoining || (isOpen && !dismissed?.has(id))
    if (!isWanted || cards.some(card => card.id === id)) continue
    cards.splice(place, 0, ...inCategory([intent], category))
  }
  return cards
}
