/*
 * Stands in for a map service with a fixed list of places. Searching, naming a point, filling a
 * map and finding a zone all scan that list, and names come back in Hebrew only when `lang` is
 * 'he'. It also keeps one last area per user, which is written through the returned `rememberArea`
 * and read back by its own route.
 */
import type { DestinationZone, Id, Point } from '../../src/services/records/common'
import type { LastArea, MapPoi, PlaceResult } from '../../src/services/records/places'
import { coarse, distanceM } from '../core/geo.ts'
import { list, queryNumber, read, text } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

/**
 * A place with a `zone` also serves as the centre of that zone. `town` is a pair, English first,
 * and is picked by index.
 */
interface Place extends Point {
  id: string
  en: string
  he: string
  category: MapPoi['category']
  kind: string
  zone?: DestinationZone
  town?: [en: string, he: string]
}

const RISHON: Place['town'] = ['Rishon LeZion', 'ראשון לציון']

const PLACES: Place[] = [
  {
    id: 'pier',
    en: 'Harbour Café',
    he: 'קפה הנמל',
    category: 'cafe',
    kind: 'cafe',
    lat: 32.0021,
    lng: 34.7381,
    town: RISHON,
  },
  {
    id: 'park',
    en: 'Lake Park',
    he: 'פארק האגם',
    category: 'outdoors',
    kind: 'park',
    lat: 31.9859,
    lng: 34.7592,
    town: RISHON,
  },
  {
    id: 'court',
    en: 'Beach Courts',
    he: 'מגרשי החוף',
    category: 'sport',
    kind: 'pitch',
    lat: 32.0047,
    lng: 34.7352,
    town: RISHON,
  },
  {
    id: 'hall',
    en: 'City Museum',
    he: 'מוזיאון העיר',
    category: 'culture',
    kind: 'museum',
    lat: 31.9642,
    lng: 34.8044,
  },
  {
    id: 'grill',
    en: 'The Corner Grill',
    he: 'הגריל בפינה',
    category: 'food',
    kind: 'restaurant',
    lat: 31.9956,
    lng: 34.7461,
  },
  {
    id: 'bar',
    en: 'Nightfall Bar',
    he: 'בר בין ערביים',
    category: 'nightlife',
    kind: 'bar',
    lat: 31.9977,
    lng: 34.7433,
  },
  {
    id: 'north',
    en: 'North Hill',
    he: 'גבעת הצפון',
    category: 'outdoors',
    kind: 'viewpoint',
    lat: 32.2211,
    lng: 35.2544,
    zone: 'area_a',
  },
  {
    id: 'east',
    en: 'East Market',
    he: 'שוק המזרח',
    category: 'food',
    kind: 'marketplace',
    lat: 31.9038,
    lng: 35.2034,
    zone: 'area_b',
  },
  {
    id: 'south',
    en: 'South Springs',
    he: 'מעיינות הדרום',
    category: 'outdoors',
    kind: 'spring',
    lat: 31.7049,
    lng: 35.2024,
    zone: 'area_c',
  },
]
/**
 * The radius in metres of the circle around each place that has a zone, with the edge included.
 */
const ZONE_M = 1000

const point = { lat: queryNumber(-90, 90), lng: queryNumber(-180, 180) }

export function places(world: World) {
  const { http, settings, clock } = world
  const areas = world.keep(new Map<Id, LastArea>())

  const nameOf = (place: Place, lang: string | undefined) => (lang === 'he' ? place.he : place.en)
  // The first zoned place within reach wins, so the order of the list would decide if two circles
  // overlapped.
  const zoneAt = (at: Point): DestinationZone | null =>
    PLACES.find(place => place.zone && distanceM(place, at) <= ZONE_M)?.zone ?? null

  http.signedIn('GET /users/me/ip-location', () => settings.ip_location)
  // Refused until a nearby search with the device as its origin has stored an area for this user.
  http.signedIn('GET /users/me/last-area', ({ user }) => areas.get(user.id) ?? refuse('not_found'))

  http.signedIn('GET /places/search', ({ query }) => {
    const wanted = read(query, { q: text(1, 200) }).q.toLowerCase()
    // Both names are searched whatever the language of the reply, so 'park' finds Lake Park even
    // when its Hebrew name is sent back. Category and kind aren't searched.
    const results = PLACES.filter(({ en, he }) => `${en} ${he}`.toLowerCase().includes(wanted)).map(
      (place): PlaceResult => ({
        id: place.id,
        name: nameOf(place, query.lang),
        ...(place.town && { subtitle: place.town[query.lang === 'he' ? 1 : 0] }),
        lat: place.lat,
        lng: place.lng,
      }),
    )
    return { results }
  })
  http.signedIn('GET /places/zone', ({ query }) => ({ zone: zoneAt(read(query, point)) }))
  http.signedIn('GET /places/reverse', ({ query }) => {
    const at = read(query, point)
    // The list is never empty, so there is always a first entry after sorting. It gives the label
    // only when it is less than 5 km away, and otherwise the label is null.
    const nearest = PLACES.map(place => ({ place, away: distanceM(place, at) })).sort(
      (a, b) => a.away - b.away,
    )[0]!
    return { label: nearest.away < 5000 ? nameOf(nearest.place, query.lang) : null }
  })
  http.signedIn('GET /places/pois', ({ query }) => {
    // The box comes as west, south, east, north. If the list is rejected or holds fewer than four
    // numbers, `north` ends up undefined, so that one test covers both cases. A box whose west is
    // greater than its east finds nothing.
    const [west, south, east, north] = list(queryNumber(-180, 180))((query.bbox ?? '').split(',')) ?? []
    if (north === undefined) refuse('validation_error', { details: { bbox: 'invalid' } })
    // Without categories this becomes a list of one empty text, which fits no place, so the reply
    // is empty and not everything.
    const categories = (query.categories ?? '').split(',')
    const pois = PLACES.filter(
      ({ lat, lng, category }) =>
        lng >= west! && lng <= east! && lat >= south! && lat <= north && categories.includes(category),
    ).map(
      (place): MapPoi => ({
        id: place.id,
        category: place.category,
        kind: place.kind,
        name: nameOf(place, query.lang),
        lat: place.lat,
        lng: place.lng,
      }),
    )
    return { pois }
  })

  return {
    zoneAt,
    /** Roughly where the user was last, for when the phone doesn't say. */
    rememberArea(user: Id, at: Point): void {
      // Only the coarse position is stored, with the time in `at`, which here is not the point of
      // the same name. A later call replaces the earlier area.
      areas.set(user, { ...coarse(at), at: clock.iso() })
    },
  }
}

export type Places = ReturnType<typeof places>
