import { request } from '../client'
import type { DestinationZone, Id, Point, TravelMode } from '../records/common'
import type { IpLocation, LastArea, MapPoi, PlaceResult, TravelRoute } from '../records/places'

/** Where the user may be when the phone doesn't say. */
export const whereaboutsCalls = {
  ipLocation: () => request<IpLocation>('/api/v1/users/me/ip-location'),

  lastArea: () => request<LastArea>('/api/v1/users/me/last-area'),
}

export const placesApi = {
  search: (text: string, language: string, country?: string | null) =>
    request<{ results: PlaceResult[] }>('/api/v1/places/search', {
      query: { q: text, lang: language, country: country || undefined },
    }),

  zone: (lat: number, lng: number) =>
    request<{ zone?: DestinationZone | null }>('/api/v1/places/zone', { query: { lat, lng } }),

  reverse: (lat: number, lng: number, language: string) =>
    request<{ label?: string | null }>('/api/v1/places/reverse', { query: { lat, lng, lang: language } }),

  /** `box`: west, south, east and north, joined by commas, as are the categories. */
  pois: (box: string, categories: string, language: string) =>
    request<{ pois: MapPoi[] }>('/api/v1/places/pois', { query: { bbox: box, categories, lang: language } }),
}

export const routesApi = {
  route: (activityId: Id, from: Point, mode: TravelMode) =>
    request<TravelRoute>('/api/v1/routes/route', {
      query: { intent_id: activityId, from_lat: from.lat, from_lng: from.lng, mode },
    }),

  modes: (activityId: Id) =>
    request<{ modes: Record<Id, TravelMode> }>('/api/v1/routes/modes', { query: { intent_id: activityId } }),

  setMode: (activityId: Id, mode: TravelMode) =>
    request<null>('/api/v1/routes/modes', {
      method: 'PUT',
      body: { intent_id: activityId, mode },
      repeats: true,
    }),
}
