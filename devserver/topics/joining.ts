/*
 * Handles how people get into an activity and out of it again. Asking adds a pending request, the
 * host accepts or declines it, and a member may later leave or be removed, which can offer the
 * seat to the first person on the waitlist. The state lives on the activity itself: `requests`
 * grows by appending, so a user's last entry is the one that counts, and `waitlist` is kept in
 * order of arrival. Later status changes go through `setStatus`, which tells both the host and the
 * requester, while seeding writes them silently.
 */
import { randomUUID } from 'node:crypto'
import type { Id } from '../../src/services/records/common'
import type { JoinReply, JoinRequest, WaitlistStatus } from '../../src/services/records/joining'
import { id, list, oneOf, optional, read } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { type Activity, iso, type Request, startOf } from './activities.ts'
import { ROOM_MS } from './chats.ts'

/**
 * Ten minutes after the start a request is still taken; one millisecond later it is refused.
 */
const LATE_MS = 600_000
const YEARS_APART = 15
/**
 * The quarter day averages out leap years. Fifteen of these make 5,478.75 days, so birth dates
 * 5,478 days apart pass and 5,479 days apart do not.
 */
const YEAR_MS = 365.25 * 86_400_000

/**
 * Both comparisons are strict, so plans that merely touch do not overlap: 10:00–12:00 and
 * 12:00–14:00 fail on the second test, as 12:00 is not before 12:00.
 */
const overlap = (a: Activity, b: Activity) => startOf(a) < b.expires_at && startOf(b) < a.expires_at

export function joining(world: World) {
  const { http, people, clock, sockets, activities } = world

  // Acceptance moves the expiry `ROOM_MS` past the activity's end. `GET /join-requests` filters on
  // this value, so accepted requests stay listed for longer than pending ones.
  function toRecord(activity: Activity, request: Request): JoinRequest {
    return {
      id: request.id,
      intent_id: activity.id,
      status: request.status,
      owner: people.person(activity.host),
      requester: people.person(request.user),
      expires_at: iso(activity.expires_at + (request.status === 'accepted' ? ROOM_MS : 0)),
      activity_type: activity.activity_type,
      max_participants: activity.max_participants,
    }
  }

  const joining = {
    toRecord,
    /** The user's own activities that nobody joined, which a place in this one would end. */
    ownEmpty,

    // The status is written before the record is built, because both the status sent and its
    // expiry depend on it. The request is changed in place, so a caller holding it sees the new
    // status.
    setStatus(activity: Activity, request: Request, status: Request['status']): void {
      request.status = status
      sockets.toUsers([activity.host, request.user], 'join_request:updated', toRecord(activity, request))
    },

    /** The age range and what the profile must say; also for whoever is brought along by a friend. */
    checkPerson(activity: Activity, user: User): void {
      // A birth date is demanded even where the comparison below is skipped.
      const birth = user.profile?.birth_date ?? refuse('birth_date_required')
      const hosts = people.get(activity.host)?.profile?.birth_date
      if (!hosts || activity.age_range === 'any_adult' || activity.intent_category) return
      if (Math.abs(Date.parse(birth) - Date.parse(hosts)) > YEARS_APART * YEAR_MS) refuse('age_incompatible')
    },

    /** Lets somebody in: their room, their other plans, and everybody else who asked. */
    admit(activity: Activity, user: Id): Request {
      // Somebody who never asked gets a request here, so admission works without one. Otherwise
      // the latest request is reused, whatever its status.
      const request = newest(activity, user) ?? addRequest(activity, user)
      request.joined_at = clock.now()
      joining.setStatus(activity, request, 'accepted')

      for (const own of ownEmpty(user, activity)) {
        activities.cancel(own, user)
        sockets.toUser(user, 'intent:auto_cancelled', { intent_id: own.id })
      }
      // Pending requests elsewhere are withdrawn only where the times collide; a request for
      // another evening stays open.
      for (const other of activities.all()) {
        const pending = newest(other, user)
        if (other !== activity && pending?.status === 'pending' && overlap(other, activity)) {
          joining.setStatus(other, pending, 'cancelled')
        }
      }
      // This comes after the acceptance, so that the place just taken counts. Those still pending
      // are told `full`, a status that does not stop them from asking again later.
      if (activities.spotsLeft(activity) <= 0) {
        for (const waiting of activity.requests.filter(({ status }) => status === 'pending')) {
          joining.setStatus(activity, waiting, 'full')
        }
      }
      activity.waitlist = activity.waitlist.filter(one => one !== user)
      const room = world.chats.room(activity.id)!
      sockets.toUsers(activities.everyone(activity), 'group:member_joined', { room_id: activity.id, room })
      world.chats.addLine(activity.id, user, 'joined')
      activities.changed(activity)
      return request
    },

    /** Takes somebody out who was in it. */
    release(activity: Activity, user: Id, status: 'cancelled' | 'removed'): void {
      // Without an accepted place nothing happens, so a second call for the same user neither
      // sends messages nor offers another seat.
      const request = newest(activity, user)
      if (request?.status !== 'accepted') return
      sockets.leave(user, activity.id)
      joining.setStatus(activity, request, status)
      world.liveMeetups.leave(activity, user)
      world.chats.addLine(activity.id, user, status === 'removed' ? 'removed' : 'left')
      const room_id = activity.id
      // A pair ends when its member walks out, but not when the host removes them: with
      // `max_participants` 2, `cancelled` gives true and `removed` gives false, and the seat is
      // offered again.
      const ends = activity.max_participants === 2 && status === 'cancelled'
      const room = ends ? null : world.chats.room(activity.id)
      if (status === 'removed') {
        // The removed user is told separately, with a null room, while the remaining people get
        // the room as it now stands.
        sockets.toUser(user, 'group:member_kicked', { room_id, user_id: user, room: null })
        sockets.toUsers(activities.everyone(activity), 'group:member_kicked', {
          room_id,
          user_id: user,
          room,
        })
      } else {
        sockets.toUsers(activities.everyone(activity), 'group:member_left', { room_id, room })
      }
      if (ends) {
        activities.cancel(activity, user, true)
      } else {
        world.chats.closeDeserted(activity)
        activities.changed(activity)
        offerSeat(activity)
      }
      world.hostOffers.passOver(activity, user)
    },
  }

  function offerSeat(activity: Activity): void {
    // Taking the first name off the list means the next free seat goes to somebody else. This is
    // just a notice: no seat is held, and the person still has to send a join request.
    const next = activity.waitlist.shift()
    if (!next) return
    const { custom_title = null, activity_type } = activity
    sockets.toUser(next, 'waitlist:seat_open', { intent_id: activity.id, custom_title, activity_type })
  }

  // Older requests of the same user stay in the list, so the search runs from the end. The methods
  // above may use this constant because they are called after `joining` has finished setting up.
  const newest = (activity: Activity, user: Id) => activity.requests.findLast(one => one.user === user)

  function addRequest(activity: Activity, user: Id): Request {
    // `joined_at` stays 0 until `admit` or the seed fills it in.
    const request: Request = { id: randomUUID(), user, status: 'pending', joined_at: 0 }
    activity.requests.push(request)
    return request
  }

  http.signedIn('GET /join-requests', ({ user }) => {
    // Newest first holds within one activity; across activities the order is that of
    // `activities.all()`.
    const all = activities
      .all()
      .flatMap(activity => activity.requests.toReversed().map(request => ({ activity, request }))) // newest first
      .filter(({ activity, request }) => Date.parse(toRecord(activity, request).expires_at) > clock.now())
    const records = (mine: typeof all) => mine.map(({ activity, request }) => toRecord(activity, request))
    return {
      incoming: records(all.filter(({ activity }) => activity.host === user.id)),
      outgoing: records(all.filter(({ request }) => request.user === user.id)),
    }
  })

  // Being a hoisted function declaration, this can be put into the object above before the line is
  // reached.
  function ownEmpty(user: Id, activity: Activity): Activity[] {
    return activities
      .all()
      .filter(
        own =>
          own.host === user &&
          !activities.isOver(own) &&
          activities.members(own).length === 0 &&
          overlap(own, activity),
      )
  }
  // Uses the same selection that `admit` cancels from, so the user sees beforehand what being
  // accepted would cost.
  http.signedIn('GET /intents/:id/join-preview', ({ user, params }) => ({
    offers_to_cancel: ownEmpty(user.id, activities.find(params.id, user)).map(own => ({
      custom_title: own.custom_title ?? null,
      activity_type: own.activity_type,
    })),
  }))

  // The refusals written out here all come before `activities.replace`, so a user turned down by
  // one of them has not yet given up the plans named in `replace_conflict_ids`.
  http.signedIn(
    'POST /intents/:id/join',
    ({ user, params, body, zone }): JoinReply | { position: number } => {
      const sent = read(body ?? {}, {
        replace_conflict_ids: optional(list(id)),
        travel_mode: optional(oneOf('driving', 'walking', 'cycling')),
      })
      const activity = activities.find(params.id, user)
      if (activity.host === user.id) refuse('cannot_join_own_intent')
      const earlier = newest(activity, user.id)
      // Asking twice returns the existing request instead of adding a second. `declined` and
      // `removed` bar the user from this activity, while `cancelled` and `full` let them ask anew.
      if (earlier?.status === 'pending' || earlier?.status === 'accepted') return toRecord(activity, earlier)
      if (earlier?.status === 'declined') refuse('join_request_declined')
      if (earlier?.status === 'removed') refuse('join_request_removed')
      if (clock.now() > startOf(activity) + LATE_MS) refuse('join_window_closed')
      joining.checkPerson(activity, user)

      // Stands above the `intent_full` check, since a full activity must still accept people who
      // want to wait. Asking again keeps the old place, and positions count from 1.
      if ((body as { waitlist?: boolean } | null)?.waitlist) {
        if (!activity.waitlist.includes(user.id)) activity.waitlist.push(user.id)
        return { position: activity.waitlist.indexOf(user.id) + 1 }
      }
      if (activities.spotsLeft(activity) <= 0) refuse('intent_full')
      // The user's own empty activities are passed along with the plans to be replaced, because
      // `admit` would cancel them anyway.
      const free = [...(sent.replace_conflict_ids ?? []), ...ownEmpty(user.id, activity).map(own => own.id)]
      const [other] = activities.clashes(user.id, startOf(activity), activity.expires_at, free)
      if (other) activities.refuseClash(user.id, other)
      activities.checkLimits(user.id, startOf(activity), zone, 'member', sent.replace_conflict_ids)
      const replaced = activities.replace(user, sent.replace_conflict_ids)

      const request = addRequest(activity, user.id)
      if (sent.travel_mode) world.routes.choose(activity.id, user.id, sent.travel_mode)
      activity.waitlist = activity.waitlist.filter(one => one !== user.id)
      sockets.toUser(activity.host, 'join_request:new', toRecord(activity, request))
      return { ...toRecord(activity, request), replaced }
    },
  )

  http.signedIn('GET /intents/:id/waitlist', ({ user, params }): WaitlistStatus => {
    // A user who is not waiting gives -1 + 1 = 0, which is falsy and so reads as not waitlisted.
    const position = activities.find(params.id, user).waitlist.indexOf(user.id) + 1
    return position ? { waitlisted: true, position } : { waitlisted: false }
  })
  http.signedIn('DELETE /intents/:id/waitlist', ({ user, params }) => {
    const activity = activities.find(params.id, user)
    activity.waitlist = activity.waitlist.filter(one => one !== user.id)
  })

  http.signedIn('POST /intents/:id/respond', ({ user, params, body }): JoinRequest => {
    const { request_id, action } = read(body, { request_id: id, action: oneOf('accept', 'decline') })
    const activity = activities.own(params.id, user)
    const request = activity.requests.find(one => one.id === request_id) ?? refuse('join_request_not_found')
    if (request.status !== 'pending') refuse('join_request_already_handled')
    // A pending request is also its user's newest, since asking again returns it. `admit`
    // therefore updates this very object, and the record returned below shows the result.
    if (action === 'decline') joining.setStatus(activity, request, 'declined')
    else if (activities.spotsLeft(activity) <= 0) refuse('group_full')
    else joining.admit(activity, request.user)
    return toRecord(activity, request)
  })

  http.signedIn('POST /intents/:id/leave', ({ user, params }): JoinRequest => {
    const activity = activities.find(params.id, user)
    const request = newest(activity, user.id) ?? refuse('join_request_not_found')
    // A pending request is simply withdrawn and an accepted one is released; in other states the
    // record comes back unchanged.
    if (request.status === 'pending') joining.setStatus(activity, request, 'cancelled')
    else joining.release(activity, user.id, 'cancelled')
    return toRecord(activity, request)
  })

  http.signedIn('DELETE /intents/:id/members/:memberId', ({ user, params }): JoinRequest => {
    const activity = activities.own(params.id, user)
    const request = newest(activity, params.memberId!)
    if (request?.status !== 'accepted') refuse('member_not_found')
    joining.release(activity, request.user, 'removed')
    return toRecord(activity, request)
  })

  world.onSeed((seed, ids) => {
    const idOf = (name: string) => people.find(name).id
    for (const one of seed.activities ?? []) {
      const activity = activities.seed(one, idOf(one.host))
      ids[one.key] = activity.id
      for (const [i, name] of (one.members ?? []).entries()) {
        // Written directly, without `admit`, so seeding sends no messages and cancels no other
        // plans. Adding `i` gives the members distinct joining times in the order listed.
        Object.assign(addRequest(activity, idOf(name)), { status: 'accepted', joined_at: clock.now() + i })
      }
      for (const name of one.pending ?? []) addRequest(activity, idOf(name))
      activity.waitlist = (one.waitlist ?? []).map(idOf)
    }
  })

  return joining
}

export type Joining = ReturnType<typeof joining>
