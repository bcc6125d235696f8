/*
 * Answers what the Nearby tab asks for: activities around a point within a span of time, and a few
 * ideas for starting one. A search checks the query, picks the circle of hosts that may be
 * required, filters the world's activities, and turns what passes into records through `listed`.
 * Those records are sorted before they are cut to the limit, so the total counts what was found
 * and not what was sent. Places, groups, friends and activities are shared through the world, and
 * a search can also update the user's remembered area.
 */
import type { Intent, NearbyReply, SeasonalSuggestions } from '../../src/services/records/activities'
import type { Point } from '../../src/services/records/common'
import { hourOf } from '../core/days.ts'
import { distanceM } from '../core/geo.ts'
import { id, moment, optional, queryNumber, read } from '../core/input.ts'
import type { User } from '../core/people'
import type { World } from '../world'
import { type Activity, iso, startOf } from './activities.ts'
import { presetsIn } from './suggestions.ts'

/** What the Nearby tab and the ideas for a new activity read. */
export function nearbyCalls(world: World): void {
  const { http, people, clock, friends, places, activities } = world

  http.signedIn('POST /intents/match', () => ({ matches: [] }))

  http.signedIn('GET /intents/nearby', ({ user, query, zone }): NearbyReply => {
    const asked = read(query, {
      lat: queryNumber(-90, 90),
      lng: queryNumber(-180, 180),
      radius_m: queryNumber(0, 100_000),
      limit: optional(queryNumber(1, 1000)),
      day_from: moment,
      day_to: moment,
      friend_group: optional(id),
    })
    // The ownership check comes first because the members are fetched further down by group id
    // alone, without the user.
    if (asked.friend_group) world.groups.checkOwn(user.id, [asked.friend_group])
    // `origin` is read from the raw query, outside the checked shape. Only the value 'device'
    // replaces the remembered area, so searching around some other spot leaves it alone.
    if (query.origin === 'device') places.rememberArea(user.id, asked)
    const [from, to] = [Date.parse(asked.day_from), Date.parse(asked.day_to)]
    const circle = asked.friend_group ? world.groups.members(asked.friend_group) : friends.of(user.id)
    // The time test keeps what overlaps the window. With 18:00 to 22:00, an activity from 17:00 to
    // 19:00 passes, while one starting at exactly 22:00 or expiring at exactly 18:00 doesn't.
    // Sorting puts those with a match first, then the earlier start, then the shorter distance.
    const found = activities
      .all()
      .filter(
        one =>
          activities.isOpen(one) &&
          activities.spotsLeft(one) > 0 &&
          startOf(one) < to &&
          one.expires_at > from &&
          distanceM(asked, activities.pointFor(one, user.id)) <= asked.radius_m &&
          activities.isVisible(one, user) &&
          !friends.apart(one.host, user.id) &&
          (!(query.friends_only || asked.friend_group) || circle.includes(one.host)),
      )
      .map(one => ({ intent: listed(one, user, asked), start: startOf(one) }))
      .sort(
        (a, b) =>
          Number(!!b.intent.match) - Number(!!a.intent.match) ||
          a.start - b.start ||
          a.intent.distance_m - b.intent.distance_m,
      )
      .map(({ intent }) => intent)
    // Taken from all activities and not from `found`, so the user's own live ones are named even
    // when the filters drop them.
    const live = activities.all().filter(one => activities.isLive(one) && activities.isIn(one, user.id))
    return {
      intents: found.slice(0, asked.limit),
      total_available: found.length,
      focus: { intent_ids: live.map(one => one.id) },
      activity_limits: activities.limits(user.id, zone),
    }
  })

  // Absent values are mostly left out as keys and not sent as null. The distance runs to the
  // destination when there is one, and otherwise to the point this viewer is given.
  function listed(activity: Activity, viewer: User, from: Point): Intent {
    const { destination, starts_at } = activity
    const point = activities.pointFor(activity, viewer.id)
    const host = people.person(activity.host)
    // A viewer's interest 'Coffee' of type 'coffee' gives a coffee activity the tags ['Coffee'].
    // With no tags `match` is left out, and the sort above relies on that.
    const tags = viewer.interests.activity
      .filter(({ activity_type }) => activity_type === activity.activity_type)
      .map(({ label }) => label)
    return {
      id: activity.id,
      user_id: activity.host,
      ...(host.display_name && { display_name: host.display_name }),
      ...(host.avatar_url && { avatar_url: host.avatar_url }),
      owner_is_friend: friends.are(activity.host, viewer.id),
      activity_type: activity.activity_type,
      custom_title: activity.custom_title,
      description: activity.description,
      intent_category: activity.intent_category,
      ...point,
      ...(destination && {
        destination_name: destination.name,
        destination_lat: destination.lat,
        destination_lng: destination.lng,
      }),
      ...(starts_at !== null && { starts_at: iso(starts_at) }),
      expires_at: iso(activity.expires_at),
      created_at: iso(activity.created_at),
      distance_m: distanceM(from, destination ?? point),
      has_cover: activity.cover !== null,
      ...(tags.length > 0 && { match: { tags } }),
      target_gender: activity.target_gender,
      visibility: activity.visibility ?? 'public',
      allow_nominations: activity.allow_nominations ?? false,
      max_participants: activity.max_participants,
      participant_count: activities.members(activity).length,
      spots_left: activities.spotsLeft(activity),
      participants: activities.members(activity).map(one => activities.participant(one, viewer.id)),
    }
  }

  http.signedIn('GET /intents/seasonal-suggestions', ({ query, zone }): SeasonalSuggestions => {
    // The hour is the user's local one: 6 through 17 is day, and 18 is already night.
    const hour = hourOf(clock.now(), zone)
    return {
      ideas: ['hike', 'coffee', 'running', 'concert'].map(id => ({ id })),
      presets: presetsIn(query.lang),
      ...(world.settings.weather && { weather: world.settings.weather }),
      daylight: hour >= 6 && hour < 18 ? 'day' : 'night',
    }
  })
}
