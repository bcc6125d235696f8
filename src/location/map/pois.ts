import type { LngLatBounds } from '../../platform/vectorMap'
import type { MapPoi } from '../../services/records/places'

export type PoiCategory = MapPoi['category']

export const POI_COLOR: Record<PoiCategory, string> = {
  cafe: '#B7793F',
  food: '#E4572E',
  nightlife: '#9B5DE5',
  culture: '#3A86FF',
  sport: '#06A77D',
  outdoors: '#4C9F38',
}

export const POI_CATEGORIES = Object.keys(POI_COLOR) as PoiCategory[]

/** Farther out there would be too many. */
export const POI_MIN_ZOOM = 14
const GRID_DEG = 0.01
const MAX_SPAN_DEG = 0.25
/** What a number on the grid may miss it by. */
const HAIR = 1e-9

/**
 * The visible area as the server wants it, or null when there is none or too much of it. It is widened to a grid, so
 * that a small pan asks for nothing new.
 */
export function poiBoxParam(box: LngLatBounds | null): string | null {
  if (!box?.every(Number.isFinite)) return null
  const down = (degrees: number) => Math.floor(degrees / GRID_DEG + HAIR) * GRID_DEG
  const up = (degrees: number) => Math.ceil(degrees / GRID_DEG - HAIR) * GRID_DEG
  const west = Math.max(-180, down(box[0]))
  const south = Math.max(-90, down(box[1]))
  const east = Math.min(180, up(box[2]))
  const north = Math.min(90, up(box[3]))
  const spans = [east - west, north - south]
  if (spans.some(span => span <= 0 || span > MAX_SPAN_DEG + HAIR)) return null
  return [west, south, east, north].map(degrees => degrees.toFixed(2)).join()
}

export function poisToGeoJSON(pois: MapPoi[]): GeoJSON.FeatureCollection {
  return {
    type: 'FeatureCollection',
    features: pois.map(({ id, category, kind, name, lat, lng }) => ({
      type: 'Feature',
      id,
      properties: { id, category, kind, name },
      geometry: { type: 'Point', coordinates: [lng, lat] },
    })),
  }
}
