import { useMemo } from 'react'
import type { MeetupRouteMapProps } from './MeetupRouteMap'
import { type LatLng, offsetRouteAtZoom } from './mercator'
import { boundsFor, type MapRegion } from './region'
import { type RouteOverlayLine, routeOverlay } from './routeOverlay'

const NO_ROUTES: Record<string, LatLng[]> = {}
const NO_COLORS: Record<string, string> = {}

/** Frames the meeting point, everybody on the way to it, and their ways. */
export function useRouteRegion({
  destination,
  lines,
  routes = NO_ROUTES,
}: Pick<MeetupRouteMapProps, 'destination' | 'lines' | 'routes'>): MapRegion {
  return useMemo(() => {
    const ways = Object.values(routes).flatMap(route => route.map(([lat, lng]) => ({ lat, lng })))
    return boundsFor([destination, ...lines.map(({ position }) => position), ...ways])!
  }, [destination, lines, routes])
}

/** The lines to draw. Those that run together lie side by side at this zoom, which only a map that rests tells. */
export function useRouteOverlay(
  { lines, destination, routes = NO_ROUTES, colors = NO_COLORS }: MeetupRouteMapProps,
  zoom: number,
): RouteOverlayLine[] {
  const overlay = useMemo(
    () => routeOverlay(lines, destination, routes, colors),
    [lines, destination, routes, colors],
  )
  return useMemo(
    () => overlay.map(line => ({ ...line, coords: offsetRouteAtZoom(line.coords, line.offsetPx, zoom) })),
    [overlay, zoom],
  )
}
