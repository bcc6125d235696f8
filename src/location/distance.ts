import type { Point } from '../services/records/common'

const MEAN_DIAMETER_M = 12_742_017.6
const ROUND_DIAMETER_M = 12_742_000

function greatCircleM(a: Point, b: Point, diameterM: number): number {
  const radians = Math.PI / 180
  const half = (from: number, to: number) => Math.sin(((to - from) * radians) / 2) ** 2
  const across = Math.cos(a.lat * radians) * Math.cos(b.lat * radians) * half(a.lng, b.lng)
  return diameterM * Math.asin(Math.min(1, Math.sqrt(half(a.lat, b.lat) + across)))
}

/** As the crow flies: what users read, what maps draw and what lists sort by. */
export const distanceM = (a: Point, b: Point) => greatCircleM(a, b, ROUND_DIAMETER_M)

/**
 * The same on an Earth 17 m wider, by which the GPS decides who has arrived. At the edge of the meeting point the two
 * disagree, so neither stands in for the other.
 */
export const arrivalDistanceM = (a: Point, b: Point) => greatCircleM(a, b, MEAN_DIAMETER_M)
