import type { Intent } from '../../services/records/activities'
import type { Point } from '../../services/records/common'
import { boundsFor, type MapRegion } from './region'

interface MaybeDestination {
  destination_name?: string | null
  destination_lat?: number | null
  destination_lng?: number | null
}

interface WithDestination {
  destination_name: string
  destination_lat: number
  destination_lng: number
}

export function hasDestination<T extends MaybeDestination>(activity: T): activity is T & WithDestination {
  const { destination_name, destination_lat, destination_lng } = activity
  return !!destination_name && typeof destination_lat === 'number' && typeof destination_lng === 'number'
}

export interface PinPoint extends Point {
  atDestination: boolean
}

/** Where an activity is on the map: where it leads, else where people meet. */
export function pinPoint(activity: MaybeDestination & Point): PinPoint {
  return hasDestination(activity)
    ? { lat: activity.destination_lat, lng: activity.destination_lng, atDestination: true }
    : { lat: activity.lat, lng: activity.lng, atDestination: false }
}

type Pinned = Pick<Intent, 'lat' | 'lng' | 'destination_name' | 'destination_lat' | 'destination_lng'>

export function nearbyPinPoints(activities: Pinned[]): Point[] {
  return activities.map(pinPoint).map(({ lat, lng }) => ({ lat, lng }))
}

/** Frames every pin; without one, what was searched. */
export function nearbyMapView(activities: Pinned[], origin: Point, radiusM: number): MapRegion {
  const span = (radiusM * 2.2) / 111_000
  return boundsFor(nearbyPinPoints(activities)) ?? { center: origin, latDelta: span, lngDelta: span }
}

/** Changes when the map has to be framed anew, and not with the order of the pins. */
export function pinsKey(activities: Pinned[], origin: Point, radiusM: number): string {
  const text = ({ lat, lng }: Point, decimals: number) => `${lat.toFixed(decimals)},${lng.toFixed(decimals)}`
  if (activities.length === 0) return `empty:${text(origin, 3)}:${radiusM}`
  return nearbyPinPoints(activities)
    .map(point => text(point, 5))
    .sort()
    .join('|')
}
