import type { Point } from '../../src/services/records/common'

const EARTH_M = 6_371_000

function rounded({ lat, lng }: Point, decimals: number): Point {
  const round = (degrees: number) => Number(degrees.toFixed(decimals))
  return { lat: round(lat), lng: round(lng) }
}

/** To about a kilometre, for whoever needn't know the exact place. */
export const coarse = (point: Point) => rounded(point, 2)
/** To about 100 m: where a host is, to whoever isn't in the activity. */
export const blurred = (point: Point) => rounded(point, 3)

export function distanceM(a: Point, b: Point): number {
  const rad = (degrees: number) => (degrees * Math.PI) / 180
  const h =
    Math.sin(rad(b.lat - a.lat) / 2) ** 2 +
    Math.cos(rad(a.lat)) * Math.cos(rad(b.lat)) * Math.sin(rad(b.lng - a.lng) / 2) ** 2
  return Math.round(2 * EARTH_M * Math.asin(Math.sqrt(h)))
}
