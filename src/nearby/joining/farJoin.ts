import { distanceM } from '../../location/distance'
import type { Point } from '../../services/records/common'

const FAR_JOIN_KM = 100

/** How far an activity is, for one that is so far away that it may be a slip; null for all others. */
export function farJoinKm(from: Point | null | undefined, to: Point | null | undefined): number | null {
  const km = from && to ? distanceM(from, to) / 1000 : 0
  return km > FAR_JOIN_KM ? Math.round(km / 10) * 10 : null
}
