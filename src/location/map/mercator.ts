export type LatLng = [lat: number, lng: number]

interface Pixel {
  x: number
  y: number
}

const TILE_PX = 256
/** Where the square world of the projection ends. */
const MAX_LAT = 85.0511

// The vector map counts zoom on tiles of 512 pixels, everything else here on 256.
export const webZoomFromMapLibre = (zoom: number) => zoom + 1
export const mapLibreZoomFromWeb = (zoom: number) => zoom - 1

export function projectLL([lat, lng]: LatLng, zoom: number): Pixel {
  const worldPx = TILE_PX * 2 ** zoom
  const sine = Math.sin((Math.min(MAX_LAT, Math.max(-MAX_LAT, lat)) * Math.PI) / 180)
  return {
    x: ((lng + 180) / 360) * worldPx,
    y: (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * worldPx,
  }
}

export function unprojectLL({ x, y }: Pixel, zoom: number): LatLng {
  const worldPx = TILE_PX * 2 ** zoom
  const n = Math.PI - (2 * Math.PI * y) / worldPx
  return [(Math.atan(Math.sinh(n)) * 180) / Math.PI, (x / worldPx) * 360 - 180]
}

/** The zoom at which so many degrees fill so many pixels. */
export function zoomForRegion(lngDelta: number, widthPx: number): number {
  return Math.log2(((360 / Math.max(lngDelta, 1e-9)) * widthPx) / TILE_PX)
}

/** Moves a path sideways, to the left of the way it runs; corners are not lengthened. */
export function offsetPixelPath(points: Pixel[], offsetPx: number): Pixel[] {
  const last = points.length - 1
  if (offsetPx === 0 || last < 1) return points.map(point => ({ ...point }))
  const normals = points.slice(1).map((to, index) => {
    const from = points[index]!
    const length = Math.hypot(to.x - from.x, to.y - from.y) || 1
    return { x: (to.y - from.y) / length, y: (from.x - to.x) / length }
  })
  return points.map(({ x, y }, index) => {
    const before = normals[Math.max(0, index - 1)]!
    const after = normals[Math.min(index, last - 1)]!
    const [dx, dy] = [before.x + after.x, before.y + after.y]
    const length = Math.hypot(dx, dy) || 1
    return { x: x + (dx / length) * offsetPx, y: y + (dy / length) * offsetPx }
  })
}

export function offsetRouteAtZoom(coords: LatLng[], offsetPx: number, zoom: number): LatLng[] {
  if (offsetPx === 0) return [...coords]
  const points = coords.map(point => projectLL(point, zoom))
  return offsetPixelPath(points, offsetPx).map(point => unprojectLL(point, zoom))
}
