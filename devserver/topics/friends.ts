/*
 * Keeps friendships, requests, blocks and reports between people, and serves the routes that
 * change or show them. The returned object is the shared interface: routes here and other topics
 * go through its state, part and block so that the tables stay consistent. Friendships are keyed
 * by an unordered pair, the other tables by direction. Ending a friendship or blocking also
 * reaches into chats, groups and activities, which are read from world at call time and so need
 * not exist yet when friends is called.
 */
import type { ReportReply } from '../../src/services/records/account'
import type { FriendshipState, Id, Iso, Person } from '../../src/services/records/common'
import type { Friend, FriendCard } from '../../src/services/records/friends'
import { dayOf } from '../core/days.ts'
import { flag, oneOf, optional, read, text } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

const REPORT_REASONS = [
  'harassment',
  'incitement_or_organizing',
  'harmful_activity',
  'inappropriate_content',
  'fake_profile',
  'other',
] as const

/** The same for both of a pair, whoever comes first. */
const pair = (a: Id, b: Id) => [a, b].sort().join(' ')
/**
 * Order matters here: the first id is the one who asked, blocked or reported.
 */
const way = (from: Id, to: Id) => `${from} ${to}`

export function friends(world: World) {
  const { http, people, sockets, clock } = world
  const friendships = world.keep(new Map<string, Iso>())
  const asked = world.keep(new Map<string, Iso>())
  const blocks = world.keep(new Map<string, Iso>())
  const reports = world.keep(new Map<string, Iso>())
  const lastSeen = world.keep(new Map<Id, Iso>())
  const tables = [friendships, asked, blocks, reports]

  people.onRemove(user => {
    for (const table of tables) {
      // A key holds both ids, so this clears the person from either side. It relies on no id being
      // contained in another, as does friends.of.
      for (const key of table.keys()) if (key.includes(user.id)) table.delete(key)
    }
  })

  const friends = {
    are: (a: Id, b: Id) => friendships.has(pair(a, b)),
    of: (id: Id) =>
      [...friendships.keys()].filter(key => key.includes(id)).map(key => key.replace(id, '').trim()),
    hasBlocked: (by: Id, whom: Id) => blocks.has(way(by, whom)),
    /** Whether either wants nothing of the other. */
    apart: (a: Id, b: Id) => blocks.has(way(a, b)) || blocks.has(way(b, a)),

    state(viewer: Id, other: Id): FriendshipState {
      // The order decides the answer. The viewer's own block comes first, and a request from
      // someone on either side of a block reads as none. A viewer who was blocked is never told
      // so: they see outgoing or none.
      if (friends.hasBlocked(viewer, other)) return 'blocked_by_me'
      if (friends.are(viewer, other)) return 'friends'
      if (asked.has(way(viewer, other))) return 'outgoing'
      return asked.has(way(other, viewer)) && !friends.apart(viewer, other) ? 'incoming' : 'none'
    },

    befriend(a: Id, b: Id): void {
      asked.delete(way(a, b))
      asked.delete(way(b, a))
      friendships.set(pair(a, b), clock.iso())
    },

    /** Whether they were friends: then their chat ends with it, and their places in each other's groups. */
    part(a: Id, b: Id): boolean {
      // Requests are cleared in both directions even when the two weren't friends, so this also
      // serves to withdraw a request.
      asked.delete(way(a, b))
      asked.delete(way(b, a))
      const wereFriends = friendships.delete(pair(a, b))
      if (wereFriends) {
        world.chats.part(a, b)
        world.groups.part(a, b)
      }
      return wereFriends
    },

    block(by: Id, whom: Id): void {
      if (by === whom) refuse('validation_error')
      // Runs before the block is set and clears the friendship and requests, so that none of them
      // can reappear once the block is lifted.
      friends.part(by, whom)
      blocks.set(way(by, whom), clock.iso())
      world.groups.part(by, whom) // a member may have brought in who isn't the owner's friend
      world.activities.separate(by, whom)
    },

    // Presence is mutual: someone who hides their own sees nobody else's either.
    isShownOnline: (viewer: Id, id: Id) => showsPresence(viewer, id) && sockets.isOnline(id),

    tellPresence(user: User): void {
      for (const id of friends.of(user.id)) {
        const online = friends.isShownOnline(id, user.id)
        const last_seen_at = showsPresence(id, user.id) ? lastSeen.get(user.id) : undefined
        sockets.toUser(id, 'friend:presence', { user_id: user.id, online, last_seen_at })
      }
    },
  }

  function showsPresence(a: Id, b: Id): boolean {
    return world.preferences.privacy(a).show_presence && world.preferences.privacy(b).show_presence
  }

  sockets.onPresence((user, online) => {
    // A socket may close after its user was removed; without this check lastSeen would gain an
    // entry for someone who no longer exists.
    if (!people.get(user.id)) return
    // Set before friends are told, since tellPresence sends this very time.
    if (!online) lastSeen.set(user.id, clock.iso())
    friends.tellPresence(user)
  })

  function other(user: User, id: string | undefined): User {
    const found = people.get(id ?? '')
    // Being blocked looks the same as the person not existing. The user's own block does not stop
    // the lookup.
    if (!found || friends.hasBlocked(found.id, user.id)) refuse('user_not_found')
    if (found === user) refuse('cannot_add_self')
    return found
  }

  const nameOf = ({ id }: User) => ({ id, display_name: people.name(id) })

  http.signedIn('GET /friends', ({ user, zone }) => {
    // Leaves month and day in the viewer's zone, so a birth date of 1990-03-07 matches on
    // 2025-03-07.
    const today = dayOf(clock.now(), zone).slice(5)
    const list = friends.of(user.id).map((id): Friend => {
      const seen = showsPresence(user.id, id) ? lastSeen.get(id) : undefined
      return {
        ...people.person(id),
        online: friends.isShownOnline(user.id, id),
        last_seen_at: seen ?? null,
        birthday_today:
          world.preferences.privacy(id).share_birthday &&
          people.get(id)?.profile?.birth_date?.slice(5) === today,
        friends_since: friendships.get(pair(user.id, id)),
        ...world.chats.exchanged(user.id, id),
        ...world.activities.metWith(user.id, id),
      }
    })
    return { friends: list }
  })

  http.signedIn('GET /friends/requests', ({ user }) => ({
    requests: people
      .all()
      .filter(({ id }) => friends.state(user.id, id) === 'incoming')
      .map(({ id }): Person => people.person(id)),
  }))

  http.signedIn('POST /friends/:id/signal', ({ user, params }) => {
    const whom = people.get(params.id!) ?? refuse('user_not_found')
    if (whom === user) refuse('cannot_add_self')
    const state = friends.state(user.id, whom.id)
    if (state === 'blocked_by_me') refuse('user_not_found')
    // Signalling someone who has already asked accepts their request. In the states friends and
    // outgoing nothing changes and nobody is notified again.
    if (state === 'incoming') {
      friends.befriend(user.id, whom.id)
      sockets.toUser(whom.id, 'friend:accepted', { friend: nameOf(user) })
    } else if (state === 'none') {
      asked.set(way(user.id, whom.id), clock.iso())
      // whoever blocked the user hears nothing, and the user isn't told
      if (!friends.apart(user.id, whom.id)) sockets.toUser(whom.id, 'friend:request', { from: nameOf(user) })
    }
    // Read again after the change. If the other has blocked the user, this still says outgoing, as
    // for any request.
    return { status: friends.state(user.id, whom.id) }
  })

  http.signedIn('DELETE /friends/:id/signal', ({ user, params }) => {
    // Ends an existing friendship as well, not just a pending request.
    friends.part(user.id, params.id!)
    return { status: friends.state(user.id, params.id!) }
  })
  http.signedIn('POST /friends/:id/decline', ({ user, params }) => {
    // Drops only the other's request; the one who asked gets no event.
    asked.delete(way(params.id!, user.id))
  })
  http.signedIn('DELETE /friends/:id', ({ user, params }) => {
    // The call itself does the work, so pending requests between the two are gone even when this
    // refuses.
    if (!friends.part(user.id, params.id!)) refuse('friend_not_found')
  })

  http.signedIn('GET /friends/blocked', ({ user }) => ({
    blocked: people
      .all()
      .filter(({ id }) => friends.hasBlocked(user.id, id))
      .map(({ id }) => people.person(id)),
  }))
  http.signedIn('POST /friends/:id/block', ({ user, params }) =>
    friends.block(user.id, (people.get(params.id!) ?? refuse('user_not_found')).id),
  )
  http.signedIn('DELETE /friends/:id/block', ({ user, params }) => {
    blocks.delete(way(user.id, params.id!))
    friends.part(user.id, params.id!) // what the other asked in the meantime does not come back
  })

  // Unknown ids come back as none, and a missing ids parameter gives an empty object.
  http.signedIn('GET /friends/status', ({ user, query }) => ({
    statuses: Object.fromEntries(
      (query.ids ?? '')
        .split(',')
        .filter(Boolean)
        .map(id => [id, friends.state(user.id, id)]),
    ),
  }))

  http.signedIn('GET /friends/:id/card', ({ user, params }): FriendCard => {
    // The user's own card has to bypass other, which refuses oneself.
    const whom = params.id === user.id ? user : other(user, params.id)
    const shared = world.activities.shared(user.id, whom.id)
    return {
      ...people.person(whom.id),
      friendship: friends.state(user.id, whom.id),
      is_phone_verified: whom.profile?.is_phone_verified ?? false,
      shared_activities: shared.length,
      shared_activity_types: [...new Set(shared)],
      stats: world.activities.stats(whom.id),
    }
  })

  http.signedIn('POST /users/:id/report', ({ user, params, body }): ReportReply => {
    // Looked up directly and not through other, so that someone who has blocked the user can still
    // be reported.
    const whom = people.get(params.id!) ?? refuse('user_not_found')
    if (whom === user) refuse('cannot_report_self')
    const report = read(body, {
      reason: oneOf(...REPORT_REASONS),
      block: flag,
      details: optional(text(1, 500)),
      source: optional(oneOf('profile', 'friends_list', 'direct_chat', 'group_chat')),
      room_id: optional(text()),
    })
    // Each person can report another once. A repeat changes nothing, not even when it asks for a
    // block, and only tells whether one is in place.
    if (reports.has(way(user.id, whom.id))) {
      refuse('already_reported', { blocked: friends.hasBlocked(user.id, whom.id) })
    }
    reports.set(way(user.id, whom.id), clock.iso())
    if (report.block) friends.block(user.id, whom.id) // first: else the user is asked to take over from them
    const wasLive = world.activities.removeFromLive(user.id, whom.id)
    // Spreading false adds nothing, so live_meetup is present only when it is true.
    return { blocked: report.block, ...(wasLive && { live_meetup: true }) }
  })

  world.onSeed(seed => {
    const idOf = (name: string) => people.find(name).id
    for (const [a, b] of seed.friends ?? []) friends.befriend(idOf(a), idOf(b))
    for (const [from, to] of seed.friend_requests ?? []) asked.set(way(idOf(from), idOf(to)), clock.iso())
    // Blocks come last because block undoes friendships and requests, while befriend doesn't look
    // at blocks. A pair seeded as both ends up blocked.
    for (const [by, whom] of seed.blocks ?? []) friends.block(idOf(by), idOf(whom))
  })

  return friends
}

export type Friends = ReturnType<typeof friends>
