/*
 * Makes up a plausible route from a point to an activity without any map data, and remembers how
 * each member travels. The drawn line is straight, while length and duration include a detour
 * factor and a fixed speed for the mode. The three calls go through memberActivity first, so only
 * people in the activity get an answer. Chosen modes live in one map that the calls share with the
 * returned choose.
 */
import type { Id, Point, TravelMode } from '../../src/services/records/common'
import type { TravelRoute } from '../../src/services/records/places'
import { distanceM } from '../core/geo.ts'
import { id, oneOf, queryNumber, read } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

/**
 * Average speeds in km/h; dividing by 3.6 gives metres per second.
 */
const KMH: Record<TravelMode, number> = { driving: 30, cycling: 15, walking: 4.5 }
/** Streets are longer than the way of a crow. */
const DETOUR = 1.3
/** A road has as many points as its bends need: the app meets as many here. */
const POINT_EVERY_M = 20

const mode = oneOf('driving', 'walking', 'cycling')

function lineOf(from: Point, to: Point): TravelRoute['coordinates'] {
  // At least one step, so two equal points still give a line and between never divides by zero.
  // For 50 m, 50 / 20 = 2.5 rounds to 3 steps and so 4 points.
  const steps = Math.max(1, Math.round(distanceM(from, to) / POINT_EVERY_M))
  const between = (a: number, b: number, step: number) => Number((a + ((b - a) * step) / steps).toFixed(6))
  return Array.from({ length: steps + 1 }, (_, step) => [
    between(from.lat, to.lat, step),
    between(from.lng, to.lng, step),
  ])
}

/** How people get to an activity, and along which way. */
export function routes({ http, activities, keep }: World) {
  const chosen = keep(new Map<Id, Record<Id, TravelMode>>())

  function choose(activity: Id, user: Id, wanted: TravelMode): void {
    // Spreading undefined is harmless, so the first choice needs no special case. A later choice
    // by the same user replaces the earlier one.
    chosen.set(activity, { ...chosen.get(activity), [user]: wanted })
  }

  function memberActivity(intentId: Id, user: Parameters<typeof activities.find>[1]) {
    const activity = activities.find(intentId, user)
    if (!activities.isIn(activity, user.id)) refuse('not_allowed')
    return activity
  }

  http.signedIn('GET /routes/route', ({ user, query }): TravelRoute => {
    const sent = read(query, {
      intent_id: id,
      from_lat: queryNumber(-90, 90),
      from_lng: queryNumber(-180, 180),
      mode,
    })
    const activity = memberActivity(sent.intent_id, user)
    const from = { lat: sent.from_lat, lng: sent.from_lng }
    // Without a destination the activity's own position is the goal.
    const to = activity.destination ?? activity
    // 1000 m as the crow flies become 1300 m; walking at 4.5 / 3.6 = 1.25 m/s takes 1040 s.
    const length = distanceM(from, to) * DETOUR
    return {
      coordinates: lineOf(from, to),
      distance_m: Math.round(length),
      duration_s: Math.round(length / (KMH[sent.mode] / 3.6)),
    }
  })

  http.signedIn('GET /routes/modes', ({ user, query }) => {
    const activity = memberActivity(read(query, { intent_id: id }).intent_id, user)
    // The host starts with the activity's own mode. The spread comes second, so a mode the host
    // has chosen since then wins.
    return { modes: { [activity.host]: activity.travel_mode, ...chosen.get(activity.id) } }
  })
  http.signedIn('PUT /routes/modes', ({ user, body }) => {
    const sent = read(body, { intent_id: id, mode })
    const activity = memberActivity(sent.intent_id, user)
    choose(activity.id, user.id, sent.mode)
  })

  return { choose }
}

export type Routes = ReturnType<typeof routes>
