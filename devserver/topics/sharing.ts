/*
 * Shows an activity to people who reach it from outside and lets a scanned code invite them. The
 * preview and QR calls look it up by id on behalf of the user, while the scan and the public
 * teaser search all activities by code. The QR call hands out that same code twice, inside the app
 * payload and inside the web link, so both lead to the same activity.
 */
import { type IntentPreview, SHARE_PATH, type ShareTeaser } from '../../src/services/records/activities.ts'
import { coarse } from '../core/geo.ts'
import { oneOf, read, text } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { iso, plannedStart } from './activities.ts'

/** An activity for those who come by a link or a code. */
export function sharingCalls(world: World): void {
  const { http, friends, activities } = world

  http.signedIn('GET /intents/:id/preview', ({ user, params }): { activity: IntentPreview } => {
    const activity = activities.find(params.id, user)
    // A user may have asked more than once; the latest request decides the status.
    const request = activity.requests.findLast(one => one.user === user.id)
    // Absent optional fields are sent as null, and the place only as a coarse area. In
    // viewer_status the host is tested first, and a request that is neither accepted nor pending
    // reads as none.
    return {
      activity: {
        id: activity.id,
        activity_type: activity.activity_type,
        custom_title: activity.custom_title ?? null,
        description: activity.description ?? null,
        starts_at: plannedStart(activity),
        destination_name: activity.destination?.name ?? null,
        max_participants: activity.max_participants,
        participant_count: activities.members(activity).length,
        spots_left: activities.spotsLeft(activity),
        visibility: activity.visibility ?? 'public',
        owner: activities.participant(activity.host, user.id),
        participants: activities.members(activity).map(one => activities.participant(one, user.id)),
        area: coarse(activity),
        viewer_status:
          activity.host === user.id
            ? 'owner'
            : request?.status === 'accepted'
              ? 'member'
              : request?.status === 'pending'
                ? 'pending'
                : 'none',
      },
    }
  })

  http.signedIn('GET /intents/:id/qr', ({ user, params }) => {
    const { code, expires_at } = activities.find(params.id, user)
    return {
      payload: `mevra://activity/${code}`,
      code,
      expires_at: iso(expires_at),
      share_url: `${world.url}${SHARE_PATH}${code}`,
    }
  })
  http.signedIn('POST /activity-qr/scan', ({ user, body }) => {
    const { code } = read(body, { code: text(1, 200) })
    // A code typed in small letters matches too, which needs stored codes to be in capitals.
    const activity = activities.all().find(one => one.code === code.toUpperCase())
    // Unknown, over and blocked all give the same refusal, so a blocked user does not learn that
    // the activity exists.
    if (!activity || activities.isOver(activity)) refuse('qr_not_found')
    // whoever has the code was invited; a block still counts
    if (friends.apart(activity.host, user.id)) refuse('qr_not_found')
    // This only notes the invitation; the scan itself makes nobody a member.
    activity.invited.add(user.id)
    return { activity: { id: activity.id } }
  })
  http.open('GET /share/:code', ({ params }): { teaser: ShareTeaser } => {
    const activity = activities.all().find(one => one.code === params.code) ?? refuse('not_found')
    // Whether it has ended is tested before visibility, so a finished activity for friends reads
    // as ended. Neither of these two teasers carries any detail, since no sign-in is needed to get
    // them.
    if (!activities.isOpen(activity)) return { teaser: { state: 'ended' } }
    if (activity.visibility === 'friends') return { teaser: { state: 'private' } }
    // A missing start is left out of the teaser and not sent as null, because spreading false adds
    // nothing.
    return {
      teaser: {
        state: 'public',
        activity_type: activity.activity_type,
        custom_title: activity.custom_title,
        ...(activity.starts_at !== null && { starts_at: iso(activity.starts_at) }),
        spots_left: activities.spotsLeft(activity),
      },
    }
  })
  http.signedIn('POST /intents/:id/share-events', ({ user, body }) => {
    // Read only to refuse an unknown channel; the count below is per user and does not keep the
    // channel.
    read(body, {
      channel: oneOf('system', 'whatsapp', 'sms', 'facebook', 'copy_link', 'invite_card', 'story', 'qr'),
    })
    activities.countShare(user.id)
  })
}
