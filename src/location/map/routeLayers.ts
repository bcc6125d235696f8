import type { LayerProps } from '../../platform/vectorMap'
import type { LatLng } from './mercator'
import type { RouteOverlayLine } from './routeOverlay'

export function lineFeature(coords: LatLng[]): GeoJSON.Feature<GeoJSON.LineString> {
  return {
    type: 'Feature',
    properties: {},
    geometry: { type: 'LineString', coordinates: coords.map(([lat, lng]) => [lng, lat]) },
  }
}

export const DASH_PX = [8, 6]

/** The vector map measures dashes in widths of their line. */
export function dashPattern(widthPx: number): number[] {
  return DASH_PX.map(length => length / Math.max(widthPx, 0.5))
}

/** A line and the glow below it. */
export function routeLayers(id: string, { color, dashed, width }: RouteOverlayLine): LayerProps[] {
  const layout = { 'line-cap': 'round', 'line-join': 'round' } as const
  return [
    {
      id: `${id}-glow`,
      type: 'line',
      layout,
      paint: {
        'line-blur': 1.6 * width,
        'line-color': color,
        'line-opacity': 0.35,
        'line-width': 3.2 * width,
      },
    },
    {
      id: `${id}-line`,
      type: 'line',
      layout: { ...layout, 'line-cap': dashed ? 'butt' : 'round' }, // round ones reach into the gaps
      paint: {
        'line-color': color,
        'line-width': width,
        ...(dashed && { 'line-dasharray': dashPattern(width) }),
      },
    },
  ]
}
