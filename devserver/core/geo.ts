import type { Point } from '../../src/services/records/common'

const EARTH_M = 6_371_000

function rounded({ lat, lng }: Point, decimals: number): Point {
  const round = (degrees: number) => Number(degrees.toFixed(decimals))
  return { lat: round(lat), lng: round(lng) }
}

/** To about 100 m: where a host is, to whoever isn't in the activity. */
export const blurred = (point: Point) => rounded(point, 3)
/** To about a kilometre. Of the blurred point: beside that, the side to which an exact one is rounded would tell more. */
export const coarse = (point: Point) => rounded(blurred(point), 2)

export function distanceM(a: Point, b: Point): number {
  const rad = (degrees: number) => (degrees * Math.PI) / 180
  const h =
    Math.sin(rad(b.lat - a.lat) / 2) ** 2 +
    Math.cos(rad(a.lat)) * Math.cos(rad(b.lat)) * Math.sin(rad(b.lng - a.lng) / 2) ** 2
  return Math.round(2 * EARTH_M * Math.asin(Math.sqrt(h)))
}
