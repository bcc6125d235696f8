/*
 * Gathers one user's activities into those they host, those they joined, those they have asked to
 * join, and their history. Cancelled ones are dropped first, then `isOver` divides the rest into
 * current and past. Current entries pass through `owned`, which shapes them for the viewer, while
 * history gets a shorter form.
 */
import type { HistoryEntry, MyActivities, MyActivity } from '../../src/services/records/myActivities'
import type { User } from '../core/people'
import type { World } from '../world'
import { type Activity, iso, plannedStart, startOf } from './activities.ts'

/** What the Activities tab reads. */
export function myActivitiesCall(world: World): void {
  const { http, activities } = world

  http.signedIn('GET /activities/me', ({ user, zone }): MyActivities => {
    const mine = activities.all().filter(one => !one.cancelled)
    // Current activities run from the earliest start, past ones from the latest end.
    const current = mine.filter(one => !activities.isOver(one)).sort((a, b) => startOf(a) - startOf(b))
    const asked = (activity: Activity) =>
      activity.requests.some(one => one.user === user.id && one.status === 'pending')
    // History requires approval, so an activity that ended while still awaiting moderation does
    // not appear, even for its host.
    const past = mine
      .filter(one => activities.isOver(one) && one.moderation === 'approved' && activities.isIn(one, user.id))
      .sort((a, b) => b.expires_at - a.expires_at)
    // Rejected activities are left out of `created`, though one still pending moderation is shown
    // to its host.
    return {
      created: current
        .filter(one => one.host === user.id && one.moderation !== 'rejected')
        .map(one => owned(one, user)),
      joined: current
        .filter(one => one.host !== user.id && activities.isIn(one, user.id))
        .map(one => owned(one, user)),
      requested: current.filter(asked).map(one => owned(one, user)),
      history: past.map(
        (one): HistoryEntry => ({
          id: one.id,
          role: one.host === user.id ? 'host' : 'member',
          ...(one.host === user.id && { people: activities.members(one).length }),
          at: iso(startOf(one)),
          activity_type: one.activity_type,
        }),
      ),
      limits: activities.limits(user.id, zone),
      ...world.changes.of(user),
    }
  })

  // The viewer matters here: the people, the point, the unread count and the right to nominate are
  // worked out for them. Whatever moderation state is not `approved` reads as `pending_review`.
  function owned(activity: Activity, viewer: User): MyActivity {
    return {
      id: activity.id,
      owner: activities.participant(activity.host, viewer.id),
      participants: activities.members(activity).map(one => activities.participant(one, viewer.id)),
      activity_type: activity.activity_type,
      custom_title: activity.custom_title ?? null,
      description: activity.description ?? null,
      destination_name: activity.destination?.name ?? null,
      destination_lat: activity.destination?.lat ?? null,
      destination_lng: activity.destination?.lng ?? null,
      ...activities.pointFor(activity, viewer.id),
      starts_at: plannedStart(activity),
      expires_at: iso(activity.expires_at),
      max_participants: activity.max_participants,
      status: activity.moderation === 'approved' ? 'published' : 'pending_review',
      visibility: activity.visibility ?? 'public',
      live: activities.isLive(activity),
      unread: world.chats.unread(activity.id, viewer.id),
      can_nominate: !!activity.allow_nominations && activity.host !== viewer.id,
    }
  }
}
