import type { Expression, LayerProps } from '../../platform/vectorMap'
import type { Palette } from '../../ui/theme'
import { POI_CATEGORIES, POI_COLOR } from './pois'

const FONT = ['Noto Sans Regular'] // the styles have no other
const BUILDINGS_MIN_ZOOM = 15

/** Points cluster up to this zoom, and show their names from it. */
export const CLUSTER_MAX_ZOOM = 15

/** The height of a building as one comes closer: it rises out of the ground. */
const rising = (property: string, otherwise: number): Expression => [
  'interpolate',
  ['linear'],
  ['zoom'],
  BUILDINGS_MIN_ZOOM,
  0,
  BUILDINGS_MIN_ZOOM + 0.5,
  ['coalesce', ['get', property], otherwise],
]

/** Drawn from the data that the map's own style brings. */
export function buildingsLayer(scheme: string, visible = true): LayerProps {
  const isDark = scheme === 'dark'
  return {
    id: 'building-3d',
    type: 'fill-extrusion',
    source: 'openmaptiles',
    'source-layer': 'building',
    minzoom: BUILDINGS_MIN_ZOOM,
    layout: { visibility: visible ? 'visible' : 'none' },
    paint: {
      'fill-extrusion-color': isDark ? '#24242A' : '#E3DDD5',
      'fill-extrusion-height': rising('render_height', 6),
      'fill-extrusion-base': rising('render_min_height', 0),
      'fill-extrusion-opacity': isDark ? 0.85 : 0.75,
    },
  }
}

const colors = POI_CATEGORIES.flatMap(category => [category, POI_COLOR[category]]) as [string, string]
const colorOfCategory: Expression = ['match', ['get', 'category'], ...colors, '#888888']

/** Points of interest, lowest layer first. */
export function poiLayers({ text, background }: Palette): LayerProps[] {
  const clusters: Expression = ['has', 'point_count']
  const singles: Expression = ['!', clusters]
  const rim = { 'circle-stroke-color': background, 'circle-stroke-opacity': 0.6, 'circle-stroke-width': 1 }
  return [
    {
      id: 'mevra-poi-clusters',
      type: 'circle',
      filter: clusters,
      paint: {
        'circle-color': text,
        'circle-opacity': 0.25,
        'circle-radius': ['step', ['get', 'point_count'], 11, 20, 14, 100, 17],
        ...rim,
      },
    },
    {
      id: 'mevra-poi-cluster-count',
      type: 'symbol',
      filter: clusters,
      layout: {
        'text-allow-overlap': true,
        'text-field': ['get', 'point_count_abbreviated'],
        'text-font': FONT,
        'text-size': 12,
      },
      paint: { 'text-color': text, 'text-opacity': 0.7 },
    },
    {
      id: 'mevra-poi-points',
      type: 'circle',
      filter: singles,
      paint: {
        'circle-color': colorOfCategory,
        'circle-opacity': 0.55,
        'circle-radius': 5,
        ...rim,
      },
    },
    {
      id: 'mevra-poi-labels',
      type: 'symbol',
      filter: singles,
      minzoom: CLUSTER_MAX_ZOOM,
      layout: {
        'text-anchor': 'top',
        'text-field': ['get', 'name'],
        'text-font': FONT,
        'text-max-width': 9,
        'text-offset': [0, 1.2],
        'text-optional': true,
        'text-size': 11,
      },
      paint: {
        'text-color': text,
        'text-halo-color': background,
        'text-halo-width': 1.2,
        'text-opacity': 0.6,
      },
    },
  ]
}
