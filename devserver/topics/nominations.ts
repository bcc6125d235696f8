/*
 * Carries a proposal to bring a friend into an activity through two answers, first the host's and
 * then the friend's. Each nomination sits in one table and moves from 'host' to 'friend' to
 * 'done', or straight to 'done' when the host declines. Both answers go through `find`, which
 * checks who is asking, the state and the activity, in that order. The people concerned get an
 * empty 'nomination:updated' event, so the content has to be fetched again from the list.
 */
import { randomUUID } from 'node:crypto'
import type { Id } from '../../src/services/records/common'
import type { Nomination } from '../../src/services/records/joining'
import { id, oneOf, read } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { type Activity, iso, plannedStart, startOf } from './activities.ts'

/**
 * `activity` is the live object and not a copy, so records built later show its current size and
 * title. Finished entries stay in the table, and the check for duplicates relies on that.
 */
interface Kept {
  id: Id
  activity: Activity
  nominator: Id
  nominee: Id
  state: 'host' | 'friend' | 'done'
}

/** A member proposes a friend, the host agrees, the friend accepts. */
export function nominationCalls(world: World): void {
  const { http, people, friends, activities, joining, sockets } = world
  const table = world.keep(new Map<Id, Kept>())

  function toRecord({ id, activity, nominator, nominee }: Kept): Nomination {
    return {
      id,
      nominator: people.person(nominator),
      nominee: people.person(nominee),
      intent: {
        host: { display_name: people.name(activity.host) },
        full: activities.spotsLeft(activity) <= 0,
        max_participants: activity.max_participants,
        custom_title: activity.custom_title ?? null,
        activity_type: activity.activity_type,
        starts_at: plannedStart(activity),
        expires_at: iso(activity.expires_at),
      },
    }
  }
  /** Nobody is invited to somebody who wants nothing of them. */
  const isOpen = ({ activity, nominee }: Kept) =>
    activities.isOpen(activity) && !friends.apart(activity.host, nominee)
  // Openness is worked out on each read. A nomination whose activity has closed leaves the lists
  // without its state being changed.
  const waiting = (state: Kept['state']) =>
    [...table.values()].filter(one => one.state === state && isOpen(one))
  const tell = (...whom: Id[]) => sockets.toUsers(whom, 'nomination:updated', {})

  // A missing nomination and one that is somebody else's get the same refusal, so a stranger can't
  // tell them apart. Only the right person learns that it was already handled.
  function find(
    nominationId: string | undefined,
    state: Kept['state'],
    who: (one: Kept) => Id,
    user: Id,
  ): Kept {
    const found = table.get(nominationId ?? '')
    if (!found || who(found) !== user) refuse('nomination_not_found')
    if (found.state !== state) refuse('nomination_already_handled')
    if (!isOpen(found)) refuse('intent_not_found')
    return found
  }

  http.signedIn('GET /nominations', ({ user }) => ({
    to_approve: waiting('host')
      .filter(({ activity }) => activity.host === user.id)
      .map(toRecord),
    invitations: waiting('friend')
      .filter(({ nominee }) => nominee === user.id)
      .map(toRecord),
  }))

  http.signedIn('POST /intents/:id/nominations', ({ user, params, body }) => {
    const { friend_id } = read(body, { friend_id: id })
    const activity = activities.find(params.id, user)
    if (!activity.allow_nominations || !activities.members(activity).includes(user.id)) refuse('not_allowed')
    if (!friends.are(user.id, friend_id)) refuse('friend_not_found')
    if (activities.isIn(activity, friend_id)) refuse('already_member')
    const friend = people.get(friend_id)!
    const gender = activity.target_gender
    // A profile with gender 'female' fits 'female_only'. Without a profile the text becomes
    // 'undefined_only', which matches nothing, so only activities for all remain.
    if (gender !== 'all' && gender !== `${friend.profile?.gender}_only`) refuse('not_eligible')
    if (friends.apart(activity.host, friend_id)) refuse('not_eligible')
    joining.checkPerson(activity, friend)
    // The state isn't looked at, so a friend who was declined, or who declined, can't be proposed
    // again for the same activity, by this member or another.
    if ([...table.values()].some(one => one.activity === activity && one.nominee === friend_id)) {
      refuse('nomination_exists')
    }
    const nomination: Kept = {
      id: randomUUID(),
      activity,
      nominator: user.id,
      nominee: friend_id,
      state: 'host',
    }
    table.set(nomination.id, nomination)
    tell(activity.host)
  })

  http.signedIn('POST /nominations/:id/host-respond', ({ user, params, body }) => {
    const { action } = read(body, { action: oneOf('approve', 'decline') })
    const nomination = find(params.id, 'host', ({ activity }) => activity.host, user.id)
    const { activity, nominator, nominee } = nomination
    if (action === 'decline') {
      nomination.state = 'done'
      return tell(nominator)
    }
    // Approval makes room in a full group: with 4 of 4 taken, the maximum becomes 5. The spot
    // isn't held here, so the friend's answer checks the room again.
    if (activities.spotsLeft(activity) <= 0) activity.max_participants++
    nomination.state = 'friend'
    activity.invited.add(nominee)
    tell(nominator, nominee)
  })

  http.signedIn('POST /nominations/:id/respond', ({ user, params, body, zone }) => {
    const { action } = read(body, { action: oneOf('accept', 'decline') })
    const nomination = find(params.id, 'friend', ({ nominee }) => nominee, user.id)
    const { activity, nominator } = nomination
    if (action === 'accept') {
      // A refusal in this block leaves before the state changes, so the nomination stays open and
      // the friend can try again. `admit` comes last, once the room, clashes and limits have been
      // checked.
      if (activities.isIn(activity, user.id)) refuse('already_member')
      if (activities.spotsLeft(activity) <= 0) refuse('group_full')
      const free = joining.ownEmpty(user.id, activity).map(own => own.id)
      const [other] = activities.clashes(user.id, startOf(activity), activity.expires_at, free)
      if (other) activities.refuseClash(user.id, other)
      activities.checkLimits(user.id, startOf(activity), zone, 'member')
      joining.admit(activity, user.id)
    }
    nomination.state = 'done'
    tell(nominator, activity.host)
  })
}
