/** Degrees below which a view counts as flat, or as facing north. */
const NOTICEABLE_DEG = 0.5
const TILT_PITCH = 60
const TILT_ZOOM = 16

export interface CameraTarget {
  pitch: number
  zoom: number
}

export const isTilted = (pitch: number) => pitch >= NOTICEABLE_DEG

/** Between -180 (not itself) and 180. */
export function normalizeBearing(degrees: number): number {
  const turned = ((degrees % 360) + 360) % 360
  return turned > 180 ? turned - 360 : turned
}

export function isRotatedOrTilted(bearing: number, pitch: number): boolean {
  return Math.abs(normalizeBearing(bearing)) >= NOTICEABLE_DEG || isTilted(pitch)
}

/** Close enough for buildings to be seen. */
export function tiltTarget(zoom: number): CameraTarget {
  return { pitch: TILT_PITCH, zoom: Math.max(zoom, TILT_ZOOM) }
}

/** Back to the zoom before the tilt. */
export function flatTarget(zoomBefore: number | null, zoom: number): CameraTarget {
  return { pitch: 0, zoom: zoomBefore ?? zoom }
}
