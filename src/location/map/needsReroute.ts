import type { Point, TravelMode } from '../../services/records/common'
import { distanceM } from '../distance'

export const REROUTE_DISTANCE_M = 150
export const REROUTE_AFTER_MS = 180_000

/** Where and when somebody's route was last asked for, and for which way of travelling. */
export interface RouteMark {
  from: Point
  at: number
  mode: TravelMode
}

export function needsReroute(
  mark: Pick<RouteMark, 'from' | 'at'> | null | undefined,
  position: Point,
  now: number,
): boolean {
  if (!mark) return true
  return distanceM(mark.from, position) >= REROUTE_DISTANCE_M || now - mark.at >= REROUTE_AFTER_MS
}
