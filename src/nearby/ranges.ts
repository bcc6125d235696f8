import { distanceM } from '../location/distance'
import { pinPoint } from '../location/map/pinPoint'
import type { Intent } from '../services/records/activities'
import type { Id, Point } from '../services/records/common'

/** The text `nearby.range.none` names it, too. */
export const RANGE_CAP_M = 20_000
/** The farthest host that the list shows. */
export const HOST_CAP_M = RANGE_CAP_M
export const NEAR_HOST_M = 500
export const SLIDER_STEP_M = 100

/** In metres. An activity without an entry passes every limit: nobody knows where the user is. */
export type DistanceMap = ReadonlyMap<Id, number>

type Placed = Pick<Intent, 'id' | 'lat' | 'lng' | 'destination_name' | 'destination_lat' | 'destination_lng'>

function distances<T extends Placed>(
  activities: readonly T[],
  origin: Point | null,
  placeOf: (activity: T) => Point,
): DistanceMap {
  if (!origin) return new Map()
  return new Map(activities.map(activity => [activity.id, distanceM(origin, placeOf(activity))]))
}

export function destinationDistances(activities: readonly Placed[], origin: Point | null): DistanceMap {
  return distances(activities, origin, pinPoint)
}

export function hostDistances(activities: readonly Placed[], origin: Point | null): DistanceMap {
  return distances(activities, origin, ({ lat, lng }) => ({ lat, lng }))
}

export function withinRange<T extends { id: Id }>(
  items: readonly T[],
  distances: DistanceMap,
  limitM = RANGE_CAP_M,
): T[] {
  return items.filter(({ id }) => (distances.get(id) ?? 0) <= limitM)
}

/** The farthest item within the cap; null when no distance is known. */
export function dynamicRangeM(
  items: readonly { id: Id }[],
  distances: DistanceMap,
  capM = RANGE_CAP_M,
): number | null {
  const known = items.flatMap(({ id }) => distances.get(id) ?? []).filter(metres => metres <= capM)
  return known.length > 0 ? Math.max(...known) : null
}

/** To the next step of the slider. */
export function roundUpM(metres: number): number {
  return Math.ceil(metres / SLIDER_STEP_M) * SLIDER_STEP_M
}
