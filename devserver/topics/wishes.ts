import type { Id, Point } from '../../src/services/records/common'
import type { DemandCount, FriendWish, Wish } from '../../src/services/records/joining'
import { endOfDay } from '../core/days.ts'
import { coarse, distanceM } from '../core/geo.ts'
import { id, lat, lng, oneOf, optional, queryNumber, read, text } from '../core/input.ts'
import { FALLBACK } from '../core/sample.ts'
import type { World } from '../world'
import { type Activity, iso } from './activities.ts'

interface KeptWish extends Point {
  user: Id
  activity_type: string
  expires: number
  audience: NonNullable<Wish['audience']>
  group?: Id
}

const MINUTES = { '30m': 30, '1h': 60, '2h': 120 }
const NEAR_M = 20_000

/** "I want to…": what somebody would like to do now, whom it is told, and what comes of it. */
export function wishes(world: World) {
  const { http, people, clock, friends, activities, sockets } = world
  const table = world.keep(new Map<string, KeptWish>())
  const key = (user: Id, type: string) => `${user} ${type}`

  const open = () =>
    [...table.values()].filter(({ expires, user }) => expires > clock.now() && people.get(user))
  const isTold = (wish: KeptWish, friend: Id) =>
    friends.are(wish.user, friend) &&
    wish.audience !== 'self' &&
    (!wish.group || world.groups.members(wish.group).includes(friend))

  function toRecord(wish: KeptWish): Wish {
    const group = wish.group && world.groups.name(wish.group)
    return {
      activity_type: wish.activity_type,
      expires_at: iso(wish.expires),
      audience: wish.audience,
      ...(group && { group_name: group }),
      friends_told: friends.of(wish.user).filter(friend => isTold(wish, friend)).length,
    }
  }

  http.signedIn('GET /wishes', ({ user }) => ({
    wishes: open()
      .filter(wish => wish.user === user.id)
      .map(toRecord),
  }))
  http.signedIn('POST /wishes', ({ user, body, zone }) => {
    const { duration, group_id, ...sent } = read(body, {
      activity_type: text(2, 40),
      duration: oneOf('30m', '1h', '2h', 'today'),
      audience: oneOf('self', 'friends', 'public'),
      group_id: optional(id),
      lat,
      lng,
    })
    if (group_id) world.groups.checkOwn(user.id, [group_id])
    const now = clock.now()
    const expires = duration === 'today' ? endOfDay(now, zone) : now + MINUTES[duration] * 60_000
    const wish = { ...sent, group: group_id, user: user.id, expires }
    table.set(key(user.id, sent.activity_type), wish)
    return toRecord(wish)
  })
  http.signedIn('DELETE /wishes/:type', ({ user, params }) => {
    table.delete(key(user.id, params.type!))
  })
  http.signedIn('GET /wishes/friends', ({ user }) => ({
    wishes: open()
      .filter(wish => isTold(wish, user.id))
      .map(
        (wish): FriendWish => ({
          user: people.person(wish.user),
          activity_type: wish.activity_type,
          expires_at: iso(wish.expires),
        }),
      ),
  }))
  http.signedIn('GET /wishes/demand', ({ user, query }) => {
    const at = read(query, { lat: queryNumber(-90, 90), lng: queryNumber(-180, 180) })
    const counts = new Map<string, number>()
    for (const wish of open()) {
      if (wish.user === user.id || wish.audience !== 'public') continue
      if (distanceM(at, coarse(wish)) > NEAR_M) continue // whoever asks from many places learns where the edge is
      if (friends.apart(user.id, wish.user)) continue
      counts.set(wish.activity_type, (counts.get(wish.activity_type) ?? 0) + 1)
    }
    return { counts: [...counts].map(([activity_type, count]): DemandCount => ({ activity_type, count })) }
  })

  world.onSeed(seed => {
    for (const { user, activity_type, audience = 'friends', minutes = 60 } of seed.wishes ?? []) {
      const owner = people.find(user).id
      const expires = clock.now() + minutes * 60_000
      table.set(key(owner, activity_type), { ...FALLBACK, user: owner, activity_type, audience, expires })
    }
  })

  return {
    /** Tells those who wished for what has just been opened. */
    match(activity: Activity): void {
      for (const wish of open()) {
        const distance_m = distanceM(activities.pointFor(activity, wish.user), wish)
        const who = people.get(wish.user)!
        if (wish.activity_type !== activity.activity_type || distance_m > NEAR_M) continue
        if (wish.user === activity.host || !activities.isVisible(activity, who)) continue
        sockets.toUser(wish.user, 'wish:matched', {
          intent_id: activity.id,
          activity_type: activity.activity_type,
          host_name: people.name(activity.host),
          direct: activity.for_wish_of === wish.user,
          distance_m,
        })
      }
    },
  }
}

export type Wishes = ReturnType<typeof wishes>
