import type { Point } from '../../src/services/records/common'

const EARTH_M = 6_371_000

/** To about a kilometre, for whoever needn't know the exact place. */
export function coarse({ lat, lng }: Point): Point {
  const round = (degrees: number) => Math.round(degrees * 100) / 100
  return { lat: round(lat), lng: round(lng) }
}

export function distanceM(a: Point, b: Point): number {
  const rad = (degrees: number) => (degrees * Math.PI) / 180
  const h =
    Math.sin(rad(b.lat - a.lat) / 2) ** 2 +
    Math.cos(rad(a.lat)) * Math.cos(rad(b.lat)) * Math.sin(rad(b.lng - a.lng) / 2) ** 2
  return Math.round(2 * EARTH_M * Math.asin(Math.sqrt(h)))
}
