import type { LngLatBounds, Padding } from '../../platform/vectorMap'
import type { Point } from '../../services/records/common'

/** The area that a map shows. */
export interface MapRegion {
  center: Point
  latDelta: number
  lngDelta: number
}

export interface Size {
  width: number
  height: number
}

const MARGIN = 1.4
/** About 600 m: closer in, a single point would lie in a void. */
const LEAST_SPAN_DEG = 1 / 185

/** Frames the points; null when there are none. */
export function boundsFor(points: Point[]): MapRegion | null {
  if (points.length === 0) return null
  let [south, north, west, east] = [Infinity, -Infinity, Infinity, -Infinity]
  for (const { lat, lng } of points) {
    south = Math.min(south, lat)
    north = Math.max(north, lat)
    west = Math.min(west, lng)
    east = Math.max(east, lng)
  }
  return {
    center: { lat: (south + north) / 2, lng: (west + east) / 2 },
    latDelta: Math.max((north - south) * MARGIN, LEAST_SPAN_DEG),
    lngDelta: Math.max((east - west) * MARGIN, LEAST_SPAN_DEG),
  }
}

export function viewToLngLatBounds({ center, latDelta, lngDelta }: MapRegion): LngLatBounds {
  return [
    center.lng - lngDelta / 2,
    center.lat - latDelta / 2,
    center.lng + lngDelta / 2,
    center.lat + latDelta / 2,
  ]
}

/** At most half of the view in either direction, so that something is left for the map. */
export function fitPadding(padding: Padding | undefined, { width, height }: Size): Padding | undefined {
  if (!padding) return undefined
  if (!(width > 0 && height > 0)) return { top: 0, right: 0, bottom: 0, left: 0 }
  const { top, right, bottom, left } = padding
  const vertical = Math.min(1, height / 2 / Math.max(1, top + bottom))
  const horizontal = Math.min(1, width / 2 / Math.max(1, left + right))
  return {
    top: top * vertical,
    right: right * horizontal,
    bottom: bottom * vertical,
    left: left * horizontal,
  }
}
