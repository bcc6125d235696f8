/*
 * Lets two people who are side by side become friends by tapping each other. Each phone reports
 * its own token and the tokens it has heard, and two people count as together while both reports
 * are fresh and at least one heard the other. Reports and one-way taps are kept in the world, so a
 * phone has to report before its tap can be accepted.
 */
import type { Id } from '../../src/services/records/common'
import type { NearbyPerson } from '../../src/services/records/friends'
import { lat, lng, number, read } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { bleToken, sightings } from './sightings.ts'

/**
 * A report counts for less than six seconds, so a phone has to repeat it sooner than that to stay
 * visible.
 */
const PRESENT_MS = 6000

interface Presence {
  at: number
  token: string
  heard: string[]
}

/** People who hold their phones together and tap each other. */
export function nearbyPeopleCalls(world: World): void {
  const { http, clock, people, friends, sockets } = world
  const present = world.keep(new Map<Id, Presence>())
  const taps = world.keep(new Set<string>())
  // The key has a direction: 'a b' means a tapped b, and 'b a' is a separate tap.
  const way = (from: Id, to: Id) => `${from} ${to}`

  const presenceOf = (id: Id) => {
    const presence = present.get(id)
    return presence && clock.now() - presence.at < PRESENT_MS ? presence : undefined
  }
  // Existing friends are left out too, so a pair drops off each other's lists once they match.
  function areTogether(a: Id, b: Id): boolean {
    const [one, other] = [presenceOf(a), presenceOf(b)]
    if (!one || !other || a === b || friends.apart(a, b) || friends.are(a, b)) return false
    return one.heard.includes(other.token) || other.heard.includes(one.token)
  }

  http.signedIn('POST /friends/nearby', ({ user, body }) => {
    const sent = read(body, { lat, lng, accuracy_m: number(0), ble_token: bleToken, ble_seen: sightings })
    present.set(user.id, {
      at: clock.now(),
      token: sent.ble_token,
      heard: sent.ble_seen.map(({ token }) => token),
    })
    // Old reports stay in the map, and `areTogether` skips them by their age.
    const others = [...present.keys()].filter(id => areTogether(user.id, id))
    return {
      people: others.map(
        (id): NearbyPerson => ({
          ...people.person(id),
          i_tapped: taps.has(way(user.id, id)),
          they_tapped: taps.has(way(id, user.id)),
        }),
      ),
    }
  })

  http.signedIn('POST /friends/nearby/:id/tap', ({ user, params }) => {
    const other = params.id!
    if (!areTogether(user.id, other)) refuse('user_not_found')
    taps.add(way(user.id, other))
    if (!taps.has(way(other, user.id))) return { matched: false }
    // Both taps are used up by the match, so neither can count towards a later one.
    taps.delete(way(user.id, other))
    taps.delete(way(other, user.id))
    friends.befriend(user.id, other)
    for (const [id, friend] of [
      [user.id, other],
      [other, user.id],
    ] as const) {
      sockets.toUser(id, 'friend:accepted', { friend: { id: friend, display_name: people.name(friend) } })
    }
    return { matched: true }
  })

  http.signedIn('DELETE /friends/nearby', ({ user }) => {
    present.delete(user.id)
    // Only the taps this user made go, as a key begins with the one who tapped. Taps by others
    // towards them stay.
    for (const tap of taps) if (tap.startsWith(user.id)) taps.delete(tap)
  })
}
