/*
 * Lists the ended meetups whose companions a user can still rate, and takes the ratings. Both
 * calls apply the same window, which opens when the meetup expires and closes OPEN_MS later, and
 * share one set of keys: the POST adds a key and the GET leaves out each companion whose key is
 * there.
 */
import type { Id } from '../../src/services/records/common'
import type { MeetupToRate } from '../../src/services/records/joining'
import { id, oneOf, read } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

/**
 * Seven days. The first moment counts and the last does not: a meetup is open at expires_at and
 * closed at exactly expires_at + 604,800,000.
 */
const OPEN_MS = 7 * 86_400_000

/** After a meetup each may say of each other whether it was good. */
export function ratingCalls(world: World): void {
  const { http, people, clock, activities } = world
  const given = world.keep(new Set<string>())
  // The order matters: A rating B and B rating A are two different keys.
  const key = (meetup: Id, by: Id, whom: Id) => `${meetup} ${by} ${whom}`

  http.signedIn('GET /meetups/to-rate', ({ user }) => {
    const meetups = activities
      .all()
      .filter(
        one =>
          !one.cancelled &&
          one.expires_at <= clock.now() &&
          clock.now() < one.expires_at + OPEN_MS &&
          activities.isIn(one, user.id),
      )
      .map(
        (one): MeetupToRate => ({
          intent_id: one.id,
          activity_type: one.activity_type,
          companions: activities
            .everyone(one)
            .filter(whom => whom !== user.id && !given.has(key(one.id, user.id, whom)))
            .map(people.person),
        }),
      )
    // Meetups drop out once every companion is rated, or if there was no companion at all.
    return { meetups: meetups.filter(({ companions }) => companions.length > 0) }
  })

  http.signedIn('POST /meetups/:id/rate', ({ user, params, body }) => {
    const { rated_user_id } = read(body, { rated_user_id: id, rating: oneOf('positive', 'negative') })
    const meetup = activities.get(params.id!)
    // A missing meetup, a cancelled one and one the user was not in get the same answer, so an
    // outsider cannot tell them apart.
    if (!meetup || meetup.cancelled || !activities.isIn(meetup, user.id)) refuse('meetup_not_found')
    if (rated_user_id === user.id) refuse('cannot_rate_self')
    if (!activities.isIn(meetup, rated_user_id)) refuse('member_not_found')
    if (clock.now() < meetup.expires_at) refuse('rating_not_open_yet')
    if (clock.now() >= meetup.expires_at + OPEN_MS) refuse('rating_window_closed')
    given.add(key(meetup.id, user.id, rated_user_id))
  })
}
