import type { Destination } from '../../services/records/activities'
import type { Point } from '../../services/records/common'

const NAME_MAX = 80
/** About 500 m. */
const GRID_DEG = 0.005

const snap = (degrees: number) => Number((Math.round(degrees / GRID_DEG) * GRID_DEG).toFixed(6))

/**
 * Where an activity leads when its host picks nothing: near the host. Only friends are told exactly where that is;
 * everybody else gets the town, and a point on a grid.
 */
export function defaultDestination(
  { lat, lng }: Point,
  label: string | null | undefined,
  texts: { near(place: string): string; area: string },
  exact = false,
): Destination {
  const town = label?.split(',').at(-1)?.trim() || label?.trim()
  const place = exact ? label : town
  const name = [...(place ? texts.near(place) : texts.area)].slice(0, NAME_MAX).join('')
  return exact ? { name, lat, lng } : { name, lat: snap(lat), lng: snap(lng) }
}
