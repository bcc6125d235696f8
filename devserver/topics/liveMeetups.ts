/*
 * Keeps track, for each running activity, of where its members are, who has arrived and who has
 * met. Phones send positions and Bluetooth sightings over the socket; these update one `Meetup`
 * per activity, and changes go out to the members who may see each other. Positions fade after a
 * while, whereas arrivals and meetings stay. `lastSeen` is held per user across activities and
 * serves to reject impossible jumps.
 */
import type { Id, Iso, Point } from '../../src/services/records/common'
import type { MeetState, MeetupLocation, ServerNews } from '../../src/services/records/socket'
import { distanceM } from '../core/geo.ts'
import { flag, id, lat, list, lng, number, optional, read, record, whole } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import type { Activity } from './activities'

interface Meetup {
  positions: Map<Id, MeetupLocation>
  arrivals: Record<Id, Iso>
  /** Of each member's phone, new for each of its Bluetooth sessions. */
  tokens: Map<Id, string>
  /** When a member last heard a token; by both. */
  heard: Map<string, number>
  /**
   * Membership is one set for the whole activity, not a list of pairs; `meetState` narrows it for
   * each viewer.
   */
  met: Set<Id>
}

const JUMP_M = 100_000
const JUMP_MS = 5 * 60_000
const KEPT_MS = 90_000
const ARRIVED_M = 75
const HEARD_MS = 10_000

const token = (value: unknown) =>
  typeof value === 'string' && /^[0-9a-f]{24}$/.test(value) ? value : undefined

/** Where the members of a running activity are, who has arrived, and who has found each other. */
export function liveMeetups(world: World) {
  const { sockets, activities, friends, clock, keep } = world
  const meetups = keep(new Map<Id, Meetup>())
  const lastSeen = keep(new Map<Id, Point & { at: number }>())

  function meetupOf({ id }: Activity): Meetup {
    const known = meetups.get(id)
    if (known) return known
    const meetup = {
      positions: new Map(),
      arrivals: {},
      tokens: new Map(),
      heard: new Map(),
      met: new Set<Id>(),
    }
    meetups.set(id, meetup)
    return meetup
  }

  // A missing activity, one that is not running and one the user is not in all give the same
  // error, so the answer does not reveal which it was.
  function liveActivity(room: Id, user: User): Activity {
    const activity = activities.get(room)
    if (!activity || !activities.isLive(activity) || !activities.isIn(activity, user.id))
      refuse('room_not_found')
    return activity
  }

  /** Absent until two have met, as far as the viewer may know. */
  function meetState(activity: Activity, viewer: Id): { meet?: MeetState } {
    // The counts depend on the viewer, as `company` leaves out people they are kept apart from. In
    // a group of three, somebody apart from one member gets a `total` of 2.
    const people = [viewer, ...activities.company(activity, viewer)]
    const met = people.filter(one => meetupOf(activity).met.has(one))
    if (met.length === 0) return {}
    const all = { met_count: met.length, total: people.length, complete: met.length === people.length }
    return { meet: { ...all, met: Object.fromEntries(met.map(one => [one, true])) } }
  }

  function tellOthers<Event extends keyof ServerNews>(
    activity: Activity,
    user: Id,
    event: Event,
    news: ServerNews[Event],
  ): void {
    sockets.toUsers(activities.company(activity, user), event, news)
  }

  function forget(activity: Activity, user: Id): void {
    // `delete` returns true only if there was a position, so the others are not told twice.
    if (meetups.get(activity.id)?.positions.delete(user)) {
      tellOthers(activity, user, 'location:removed', { room_id: activity.id, user_id: user })
    }
  }

  function place(activity: Activity, user: Id, { lat, lng }: Point): void {
    const { positions, arrivals } = meetupOf(activity)
    const position: MeetupLocation = { user_id: user, lat, lng }
    positions.set(user, position)
    // Each update stores a new object, and the timer removes the position only if it is still the
    // same object. With updates at 0 s and 60 s, the timer at 90 s does nothing and the one at 150
    // s removes the position.
    clock.at(clock.now() + KEPT_MS, () => {
      if (positions.get(user) === position) forget(activity, user)
    })
    tellOthers(activity, user, 'location:updated', { room_id: activity.id, ...position })
    // The first arrival stands, even if the user goes away and returns. Without a destination the
    // distance is measured to the activity's own point, and exactly 75 m still counts.
    if (arrivals[user] || distanceM(position, activity.destination ?? activity) > ARRIVED_M) return
    arrivals[user] = clock.iso()
    const arrival = { room_id: activity.id, user_id: user, arrived_at: arrivals[user] }
    tellOthers(activity, user, 'meetup:arrived', arrival)
    sockets.toUser(user, 'meetup:arrived', arrival)
  }

  sockets.on('location:snapshot', ({ user, payload }) => {
    const activity = liveActivity(read(payload, { room_id: id }).room_id, user)
    const { positions, arrivals } = meetupOf(activity)
    const isKnown = (one: Id) => !friends.apart(one, user.id)
    return {
      locations: [...positions.values()].filter(({ user_id }) => isKnown(user_id)),
      arrivals: Object.fromEntries(Object.entries(arrivals).filter(([one]) => isKnown(one))),
      ...meetState(activity, user.id),
    }
  })

  sockets.on('location:update', ({ user, payload }) => {
    const sent = read(payload, { lat, lng, accuracy_m: optional(number(0)), mocked: optional(flag) })
    if (sent.mocked) return { ok: false, error: 'mock_location_refused' }
    const before = lastSeen.get(user.id)
    const at = clock.now()
    // A refused position is not remembered, so the next is again compared with the last accepted
    // one. Once five minutes have passed since that one, distance no longer matters.
    if (before && at - before.at < JUMP_MS && distanceM(before, sent) > JUMP_M) {
      return { ok: false, error: 'implausible_location' }
    }
    lastSeen.set(user.id, { lat: sent.lat, lng: sent.lng, at })
    // The message names no room: one position serves all the running activities the user is in.
    for (const activity of activities.all()) {
      if (activities.isLive(activity) && activities.isIn(activity, user.id)) place(activity, user.id, sent)
    }
  })

  sockets.on('meetup:ble', ({ user, payload }) => {
    const sighting = record({ token, rssi: whole(-127, 20) })
    const sent = read(payload, { room_id: id, token, seen: list(sighting, 50) })
    const activity = liveActivity(sent.room_id, user)
    const { tokens, heard, met } = meetupOf(activity)
    const now = clock.now()
    // A new token replaces the old one, so sightings of the earlier token stop counting for this
    // member.
    tokens.set(user.id, sent.token)
    // The key is listener plus token, so a sighting can be stored before the phone it belongs to
    // has reported its own token.
    for (const one of sent.seen) heard.set(`${user.id} ${one.token}`, now)

    // With no token or no sighting the lookup falls back to minus infinity, which makes the age
    // infinite and the answer false. A sighting exactly 10,000 ms old still counts.
    const hears = (listener: Id, other: Id) =>
      now - (heard.get(`${listener} ${tokens.get(other)}`) ?? Number.NEGATIVE_INFINITY) <= HEARD_MS
    const before = met.size
    for (const other of activities.company(activity, user.id)) {
      if (hears(user.id, other) && hears(other, user.id)) met.add(user.id).add(other)
    }
    // Repeated sightings of people already met add nothing to the set and so send no news.
    if (met.size > before) {
      for (const one of activities.everyone(activity)) {
        const { meet } = meetState(activity, one)
        if (meet) sockets.toUser(one, 'meetup:met', { room_id: activity.id, ...meet })
      }
    }
    return meetState(activity, user.id)
  })

  return {
    /** Whoever leaves an activity is seen there no longer. */
    leave: forget,

    /** After a block: what the two see of each other goes at once. */
    separate({ id: room_id }: Activity, a: Id, b: Id): void {
      for (const [viewer, user_id] of [
        [a, b],
        [b, a],
      ] as const) {
        // The position itself stays in the map, because the other members may still see it; just
        // these two are told to drop each other.
        if (meetups.get(room_id)?.positions.has(user_id)) {
          sockets.toUser(viewer, 'location:removed', { room_id, user_id })
        }
      }
    },
  }
}

export type LiveMeetups = ReturnType<typeof liveMeetups>
