/*
 * Plain data shapes for places, travel routes and approximate positions; nothing here runs or
 * checks a value.
 */
import type { Iso } from './common'

export type PlaceResult = { id: string; name: string; subtitle?: string; lat: number; lng: number }
export type MapPoi = {
  id: string
  category: 'cafe' | 'food' | 'nightlife' | 'culture' | 'sport' | 'outdoors'
  kind: string
  name: string
  lat: number
  lng: number
}
// to the destination, else to the meeting point
export type TravelRoute = {
  /**
   * Latitude comes first, the reverse of GeoJSON, so pairs must be swapped when passing between
   * the two.
   */
  coordinates: [lat: number, lng: number][]
  distance_m: number
  duration_s: number
}
// two-letter country
export type IpLocation = { lat: number; lng: number; city?: string | null; country?: string | null }
export type LastArea = { lat: number; lng: number; at?: Iso }
