/*
 * Moves an activity to another time or place and records who still has to decide about it. A
 * host's edit and an approved suggestion both end in apply, which checks, writes, and then parts
 * the members into those whose other plans collide with the new time, who are asked, and the rest,
 * who are only told. A suggestion waits as pending until the host answers, and its edit is checked
 * again at that moment. Two kept collections, the open questions and the suggestions, are the
 * state that the handlers share, and the returned object reads them for one user.
 */
import { randomUUID } from 'node:crypto'
import type { AgainTemplate, Destination } from '../../src/services/records/activities'
import type { Id, Person } from '../../src/services/records/common'
import type {
  ActivityEdit,
  ChangeSuggestion,
  EditReply,
  MyActivities,
  RescheduleDecision,
  ReschedulePreview,
} from '../../src/services/records/myActivities'
import { endOfDay } from '../core/days.ts'
import { lat, lng, moment, nullable, oneOf, optional, read, record, text, whole } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { type Activity, checkDestination, DAYS_AHEAD, iso, plannedStart, startOf } from './activities.ts'

interface Suggestion {
  id: Id
  activity: Activity
  by: Id
  /**
   * In each field undefined means untouched, while null is a wish: start now, or have no
   * destination.
   */
  edit: Pick<ActivityEdit, 'scheduled_at' | 'ttl_minutes' | 'destination'>
  previous: ChangeSuggestion['previous']
  status: NonNullable<MyActivities['my_suggestions']>[number]['status']
}

const WEEK_MS = 7 * 86_400_000

const place = record({ name: text(1, 80), lat, lng })
const timing = { scheduled_at: optional(nullable(moment)), ttl_minutes: optional(whole(1, 720)) }

/** Another time or place for an activity: by its host, proposed by a member, and what it does to the members. */
export function changes(world: World) {
  const { http, people, clock, sockets, activities, joining, places } = world
  // One entry for each member who still owes an answer to a new time. Entries can outlast the
  // activity or the membership, so reading them also tests isOver and isIn.
  const undecided = world.keep(new Set<string>())
  const suggestions = world.keep(new Map<Id, Suggestion>())
  const key = (activity: Activity, user: Id) => `${activity.id} ${user}`

  /** The user's other plans that the activity collides with. */
  const clashes = (user: Id, activity: Activity, from: number, to: number): Activity[] =>
    activities.clashes(user, from, to, [activity.id])

  /** Start and end that an edit asks for; null when it leaves them. */
  function newTimes(activity: Activity, edit: ActivityEdit, zone: string): [number, number] | null {
    // A length without a start counts as no new time.
    if (edit.scheduled_at === undefined) return null
    if (startOf(activity) <= clock.now()) refuse('already_started')
    const now = clock.now()
    // Null means now.
    const start = edit.scheduled_at ? Date.parse(edit.scheduled_at) : now
    // Without a new length the old one is kept: 18:00 to 19:00 moved to 20:00 ends at 21:00.
    const length = edit.ttl_minutes ? edit.ttl_minutes * 60_000 : activity.expires_at - startOf(activity)
    // A start up to a minute in the past still passes, which leaves room for the time between
    // choosing "now" and the request's arrival.
    if (start < now - 60_000 || start >= endOfDay(now, zone, DAYS_AHEAD)) refuse('invalid_schedule')
    return [start, start + length]
  }

  /** A proposal can't carry the answer to a zone's warning: whoever reads it sees the warning. */
  function checkPlace(activity: Activity, edit: Suggestion['edit']): ActivityEdit {
    // A null destination, or a place in no zone, ends as undefined here, the way an edit without
    // an acknowledgement looks.
    const zone = (edit.destination && places.zoneAt(edit.destination)) ?? undefined
    if (edit.destination) checkDestination(world, activity, edit.destination, zone)
    return { ...edit, destination_zone_ack: zone }
  }

  // Runs for the host's own edit and for an approved suggestion. Times, place and the host's own
  // plans are checked before the first write, so an edit refused there leaves the activity as it
  // was.
  function apply(activity: Activity, edit: ActivityEdit, zone: string): EditReply {
    const times = newTimes(activity, edit, zone)
    if (edit.destination) checkDestination(world, activity, edit.destination, edit.destination_zone_ack)
    if (times) {
      // Members with a collision are asked later, but the host's own stops the edit.
      const [clash] = clashes(activity.host, activity, ...times)
      if (clash) activities.refuseClash(activity.host, clash)
    }
    if (edit.destination !== undefined) activity.destination = edit.destination
    // Taken only as a pair, so that a new latitude never joins an old longitude.
    if (edit.lat !== undefined && edit.lng !== undefined) {
      Object.assign(activity, { lat: edit.lat, lng: edit.lng })
    }
    activities.change(activity, times ? { starts_at: iso(times[0]), expires_at: iso(times[1]) } : {})

    const members = activities.members(activity)
    // Worked out after the write, but from the new times themselves; without new times nobody is
    // torn.
    const torn = times ? members.filter(one => clashes(one, activity, ...times).length > 0) : []
    if (times) for (const one of members) undecided.delete(key(activity, one)) // a place answers no question
    // The line above first drops each member's old question, so a second move replaces the first:
    // who collided only with the earlier time is no longer asked.
    for (const one of torn) undecided.add(key(activity, one))
    const intent_id = activity.id
    // Each member gets one of the two events: a question if torn, otherwise the plain news.
    sockets.toUsers(torn, 'intent:reschedule_request', { intent_id })
    sockets.toUsers(
      members.filter(one => !torn.includes(one)),
      'intent:updated',
      { intent_id },
    )
    return { participants: { pending_decision: torn.length } }
  }

  http.signedIn('PATCH /intents/:id', ({ user, params, body, zone }) => {
    const activity = activities.own(params.id, user)
    const edit = read(body, {
      ...timing,
      destination: optional(nullable(place)),
      destination_zone_ack: optional(oneOf('area_a', 'area_b', 'area_c')),
      lat: optional(lat),
      lng: optional(lng),
    })
    if (Object.keys(edit).length === 0) refuse('nothing_to_change')
    return apply(activity, edit, zone)
  })

  // Shows what a move would do to the members, under the same time rules as the real edit, and
  // changes nothing.
  http.signedIn('POST /intents/:id/reschedule/preview', ({ user, params, body, zone }): ReschedulePreview => {
    const activity = activities.find(params.id, user)
    if (!activities.isIn(activity, user.id)) refuse('not_allowed')
    const times = newTimes(activity, read(body, timing), zone) ?? refuse('nothing_to_change')
    return {
      participants: activities.members(activity).map(one => ({
        ...people.person(one),
        has_conflict: clashes(one, activity, ...times).length > 0,
      })),
    }
  })

  http.signedIn('POST /intents/:id/reschedule/respond', ({ user, params, body }) => {
    const { action } = read(body, { action: oneOf('accept', 'decline') })
    const activity = activities.get(params.id!)
    // Deleting tells whether a question was open and closes it in one step, so a second answer
    // finds nothing. It stands last in the condition, so an activity that is over doesn't use up
    // the question.
    if (!activity || activities.isOver(activity) || !undecided.delete(key(activity, user.id))) {
      refuse('reschedule_not_found')
    }
    // To decline the new time is to leave the activity.
    if (action === 'decline') {
      joining.release(activity, user.id, 'cancelled')
      return
    }
    // Accepting gives up whatever collides now, which may differ from what collided when the
    // question was asked. A plan the user hosts is cancelled, any other one is only left.
    for (const other of clashes(user.id, activity, startOf(activity), activity.expires_at)) {
      if (other.host === user.id) activities.cancel(other, user.id)
      else joining.release(other, user.id, 'cancelled')
    }
  })

  http.signedIn('POST /activities/:id/suggest-change', ({ user, params, body, zone }) => {
    const activity = activities.find(params.id, user)
    if (!activities.members(activity).includes(user.id)) refuse('not_allowed')
    const edit = read(body, { ...timing, destination: optional(nullable(place)) })
    // A new length alone is not a proposal.
    if (edit.scheduled_at === undefined && edit.destination === undefined) refuse('nothing_to_change')
    // This call and the next serve only for their refusals; their results are dropped, because
    // approval works them out again.
    newTimes(activity, edit, zone)
    checkPlace(activity, edit)
    const isOpen = (one: Suggestion) =>
      one.activity === activity && one.by === user.id && one.status === 'pending'
    // One open suggestion for each member and activity; a settled one no longer stands in the way.
    if ([...suggestions.values()].some(isOpen)) refuse('suggestion_pending')
    // The previous start and the place's name are noted now, because approval overwrites them on
    // the activity.
    const { destination } = activity
    const suggestion: Suggestion = {
      id: randomUUID(),
      activity,
      by: user.id,
      edit,
      previous: {
        starts_at: plannedStart(activity),
        destination: destination && { name: destination.name },
      },
      status: 'pending',
    }
    suggestions.set(suggestion.id, suggestion)
    // The suggestion is stored either way and the sender gets the same reply, whether or not the
    // host is told.
    if (isHeard(suggestion)) sockets.toUser(activity.host, 'intent:suggestion', { intent_id: activity.id })
  })

  /** A place's name can say anything, and after a block the host wants to read nothing of theirs. */
  const isHeard = ({ activity, by }: Suggestion) =>
    activities.isIn(activity, by) && !world.friends.apart(activity.host, by)

  // Doesn't look at the old status, so callers must first make sure that the suggestion is still
  // pending.
  function settle(suggestion: Suggestion, status: Suggestion['status']): void {
    suggestion.status = status
    sockets.toUser(suggestion.by, 'intent:suggestion_updated', { intent_id: suggestion.activity.id })
  }

  http.signedIn('POST /activities/:id/suggestions/:suggestionId/respond', ({ user, params, body, zone }) => {
    const { action } = read(body, { action: oneOf('approve', 'reject') })
    const activity = activities.own(params.id, user)
    const suggestion = suggestions.get(params.suggestionId!)
    // Compares the stored object itself, which catches an unknown id and a suggestion for another
    // activity alike.
    if (suggestion?.activity !== activity) refuse('suggestion_not_found')
    if (suggestion.status !== 'pending') refuse('suggestion_already_handled')
    // Who proposed it may have left since.
    if (!activities.isIn(activity, suggestion.by)) refuse('suggestion_withdrawn')
    if (action === 'reject') {
      settle(suggestion, 'rejected')
      return {}
    }
    // Checked again with the present clock, since a start that was ahead when proposed may have
    // passed. If this refuses, the suggestion stays pending.
    const edit = apply(activity, checkPlace(activity, suggestion.edit), zone)
    settle(suggestion, 'approved')
    // The approved one is settled before this loop; otherwise it would still be pending and be
    // marked as superseded too.
    for (const other of suggestions.values()) {
      if (other.activity === activity && other.status === 'pending') settle(other, 'superseded')
    }
    return { edit }
  })

  http.signedIn('GET /intents/:id/again', ({ user, params, zone }): AgainTemplate => {
    const earlier = activities.get(params.id!)
    if (!earlier || !activities.isIn(earlier, user.id)) refuse('intent_not_found')
    const start = startOf(earlier)
    // The fewest whole weeks, at least one, that lead past now. Begun 10 days ago: floor(10 / 7) +
    // 1 = 2, so 14 days after the old start, 4 days from now. A start still ahead gives 1.
    const weeks = Math.max(0, Math.floor((clock.now() - start) / WEEK_MS)) + 1
    // The end of the day before is the midnight that began this one, so 18:30 gives 18.5 hours.
    // Below, the days are counted by the zone's midnights, because adding 168 hours a week would
    // shift the hour when clocks change in between.
    const sinceMidnight = start - endOfDay(start, zone, -1)
    // Only the host gets the group ids back; a member who repeats the activity gets an empty list.
    return {
      template: {
        activity_type: earlier.activity_type,
        custom_title: earlier.custom_title ?? null,
        description: earlier.description ?? null,
        intent_category: earlier.intent_category,
        max_participants: earlier.max_participants,
        target_gender: earlier.target_gender,
        visibility: earlier.visibility ?? 'public',
        visible_group_ids: earlier.host === user.id ? (earlier.visible_group_ids ?? []) : [],
        allow_nominations: earlier.allow_nominations ?? false,
        age_range: earlier.age_range,
        travel_mode: earlier.travel_mode,
        destination: earlier.destination,
      },
      starts_at: iso(endOfDay(start, zone, 7 * weeks - 1) + sinceMidnight), // the same hour on the same weekday
      participants: activities
        .company(earlier, user.id)
        .map(one => ({ display_name: people.name(one) ?? undefined })),
    }
  })

  // Fields the edit left alone are missing from the result, while null is passed on, so the reader
  // can tell "no change" from "now" or "no place".
  const describe = ({ id, activity, by, edit, previous }: Suggestion): ChangeSuggestion => ({
    id,
    intent_id: activity.id,
    suggested_by: people.person(by) satisfies Person,
    ...(edit.scheduled_at !== undefined && { proposed_window: { starts_at: edit.scheduled_at } }),
    previous,
    proposal:
      edit.destination === undefined ? {} : { destination: edit.destination satisfies Destination | null },
  })

  return {
    /** What the Activities tab shows of it. */
    of(user: User): Pick<MyActivities, 'my_suggestions' | 'suggestions_pending' | 'reschedule_pending'> {
      const open = [...suggestions.values()].filter(({ activity }) => !activities.isOver(activity))
      // The sender sees their suggestions in any status, the host only pending ones that are
      // heard. Conflicts are worked out at each reading, so a question can stand with an empty
      // list once the other plan is gone.
      return {
        my_suggestions: open
          .filter(({ by }) => by === user.id)
          .map(({ activity, status }) => ({ intent_id: activity.id, status })),
        suggestions_pending: open
          .filter(one => one.activity.host === user.id && one.status === 'pending' && isHeard(one))
          .map(describe),
        reschedule_pending: activities
          .all()
          .filter(
            one =>
              !activities.isOver(one) && activities.isIn(one, user.id) && undecided.has(key(one, user.id)),
          )
          .map(
            (one): RescheduleDecision => ({
              intent_id: one.id,
              custom_title: one.custom_title ?? null,
              activity_type: one.activity_type,
              starts_at: plannedStart(one),
              conflicts: clashes(user.id, one, startOf(one), one.expires_at).map(other => ({
                id: other.id,
                role: other.host === user.id ? 'owner' : 'member',
                custom_title: other.custom_title ?? null,
                activity_type: other.activity_type,
                starts_at: plannedStart(other),
              })),
            }),
          ),
      }
    },
  }
}

export type Changes = ReturnType<typeof changes>
