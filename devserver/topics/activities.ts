import { randomInt, randomUUID } from 'node:crypto'
import type {
  ActivityLimits,
  CreatedIntent,
  Destination,
  IntentDraft,
  IntentState,
  ModerationStatus,
  OverlapConflict,
  Participant,
} from '../../src/services/records/activities'
import type { ActivityType, DestinationZone, Id, Iso, Point } from '../../src/services/records/common'
import type { JoinRequest } from '../../src/services/records/joining'
import type { ParticipationStats } from '../../src/services/records/profile'
import { dayOf, endOfDay } from '../core/days.ts'
import type { Seed } from '../core/door'
import { blurred, distanceM } from '../core/geo.ts'
import { FileReply } from '../core/http.ts'
import { id, is, lat, list, lng, moment, oneOf, optional, read, record, text, whole } from '../core/input.ts'
import { idOf, type User } from '../core/people.ts'
import { readPhoto } from '../core/picture.ts'
import { refuse } from '../core/refusal.ts'
import { FALLBACK } from '../core/sample.ts'
import type { World } from '../world'

export interface Request {
  id: Id
  user: Id
  status: JoinRequest['status']
  /** When the user was let in: the order in which they are asked to take over. */
  joined_at: number
}

export interface Activity extends Omit<IntentDraft, 'scheduled_at' | 'ttl_minutes' | 'destination'> {
  id: Id
  key: string | null
  host: Id
  destination: Destination | null
  created_at: number
  /** Null: running since it was created. */
  starts_at: number | null
  expires_at: number
  moderation: ModerationStatus
  reason_label: string | null
  review_requested: boolean
  cancelled: boolean
  requests: Request[]
  waitlist: Id[]
  /** May see it although it isn't for them: friends of friends who were invited. */
  invited: Set<Id>
  cover: FileReply | null
  code: string
}

type SeededActivity = NonNullable<Seed['activities']>[number]

export interface ActivityChange {
  moderation?: ModerationStatus
  reason_label?: string | null
  starts_at?: Iso
  expires_at?: Iso
}

const CODE_SYMBOLS = '23456789ABCDEFGHJKMNPQRSTUVWXYZ'
const FAR_TYPES = ['hike', 'concert', 'festival', 'happening', 'camping']
const FAR_M = 100_000
export const DAYS_AHEAD = 7
const REVIEWED_FROM = 5
const MAX_PER_DAY = 5
const MAX_ACTIVE = 3

export const iso = (at: number): Iso => new Date(at).toISOString()
export const startOf = (activity: Activity) => activity.starts_at ?? activity.created_at
/** As records have it: null when it began as soon as it was created. */
export const plannedStart = ({ starts_at }: Activity): Iso | null =>
  starts_at === null ? null : iso(starts_at)

function newCode(length: number): string {
  return Array.from({ length }, () => CODE_SYMBOLS[randomInt(CODE_SYMBOLS.length)]).join('')
}

/** Not too far from the host, and with a warning where one is due. */
export function checkDestination(
  world: World,
  from: Point & { activity_type: ActivityType },
  to: Destination,
  acknowledged: DestinationZone | undefined,
): void {
  if (distanceM(from, to) > FAR_M && !FAR_TYPES.includes(from.activity_type)) {
    refuse('invalid_destination', { details: { 'destination.location': 'too far' } })
  }
  const zone = world.places.zoneAt(to)
  if (zone && acknowledged !== zone) refuse('destination_zone_ack_required', { zone })
}

export function activities(world: World) {
  const { http, people, clock, friends, sockets, places } = world
  const table = world.keep(new Map<Id, Activity>())
  const shares = world.keep(new Map<Id, number>())

  people.onRemove(user => {
    for (const activity of table.values()) {
      if (activity.host === user.id) activities.cancel(activity, null)
      else if (activities.isIn(activity, user.id)) world.joining.release(activity, user.id, 'cancelled')
    }
  })

  const activities = {
    all: () => [...table.values()],
    get: (id: Id) => table.get(id),
    /** By id or key, as tests name one. */
    named: (name: string) =>
      table.get(name) ?? activities.all().find(({ key }) => key === name) ?? refuse('intent_not_found'),

    members: (activity: Activity): Id[] =>
      activity.requests
        .filter(({ status }) => status === 'accepted')
        .sort((a, b) => a.joined_at - b.joined_at)
        .map(({ user }) => user),
    everyone: (activity: Activity): Id[] => [activity.host, ...activities.members(activity)],
    /** The others in it, without those who want nothing of the user, or the user of them. */
    company: (activity: Activity, user: Id): Id[] =>
      activities.everyone(activity).filter(one => one !== user && !friends.apart(one, user)),
    isIn: (activity: Activity, user: Id) => activities.everyone(activity).includes(user),
    /** Where people meet, as exactly as the viewer may know it. Distances are measured to it too: they would tell the rest. */
    pointFor: (activity: Activity, viewer: Id): Point =>
      activities.isIn(activity, viewer) ? { lat: activity.lat, lng: activity.lng } : blurred(activity),
    spotsLeft: (activity: Activity) => activity.max_participants - activities.everyone(activity).length,
    isOver: (activity: Activity) => activity.cancelled || activity.expires_at <= clock.now(),
    isOpen: (activity: Activity) => activity.moderation === 'approved' && !activities.isOver(activity),
    isLive: (activity: Activity) =>
      activities.isOpen(activity) &&
      startOf(activity) <= clock.now() &&
      activities.members(activity).length > 0,

    /** Whether somebody may know of it at all. */
    isVisible(activity: Activity, viewer: User): boolean {
      const { host } = activity
      if (activities.isIn(activity, viewer.id)) return true
      if (friends.apart(host, viewer.id)) return false // also whoever has asked or was invited before
      if (activity.invited.has(viewer.id)) return true
      if (activity.requests.some(({ user }) => user === viewer.id)) return true
      if (activity.moderation !== 'approved') return false
      const gender = { all: undefined, female_only: 'female', male_only: 'male' }[activity.target_gender]
      if (gender && viewer.profile?.gender !== gender) return false
      if (activity.visibility !== 'friends') return true
      const groups = activity.visible_group_ids
      return groups
        ? groups.some(group => world.groups.members(group).includes(viewer.id))
        : friends.are(host, viewer.id)
    },

    /** What the viewer may see and is not over. */
    find(id: string | undefined, viewer: User): Activity {
      const activity = table.get(id ?? '')
      if (!activity || activities.isOver(activity) || !activities.isVisible(activity, viewer)) {
        refuse('intent_not_found')
      }
      return activity
    },
    own(id: string | undefined, host: User): Activity {
      const activity = activities.find(id, host)
      if (activity.host !== host.id) refuse('not_allowed')
      return activity
    },

    participant: (id: Id, viewer: Id): Participant => ({
      ...people.person(id),
      is_friend: friends.are(id, viewer),
    }),

    /** The user's other plans in the same time. */
    clashes(user: Id, from: number, to: number, except: Id[] = []): Activity[] {
      return activities
        .all()
        .filter(
          other =>
            !except.includes(other.id) &&
            !activities.isOver(other) &&
            other.moderation !== 'rejected' &&
            activities.isIn(other, user) &&
            startOf(other) < to &&
            from < other.expires_at,
        )
    },
    refuseClash(user: Id, other: Activity): never {
      const conflict: OverlapConflict = {
        id: other.id,
        expires_at: iso(other.expires_at),
        starts_at: plannedStart(other),
        role: other.host === user ? 'owner' : 'member',
        custom_title: other.custom_title ?? null,
        activity_type: other.activity_type,
      }
      refuse('activity_time_overlap', { details: { conflict } })
    },

    limits(user: Id, zone: string, except: Id[] = []): ActivityLimits {
      const per_day: Record<string, number> = {}
      for (const activity of table.values()) {
        const isMine =
          activity.host === user ||
          activity.requests.some(one => one.user === user && ['accepted', 'pending'].includes(one.status))
        if (!isMine || activity.cancelled || except.includes(activity.id)) continue
        const day = dayOf(startOf(activity), zone)
        per_day[day] = (per_day[day] ?? 0) + 1
      }
      return { per_day, max_per_day: MAX_PER_DAY }
    },
    /** `except`: what is given up for it, though not before it is known to be allowed. */
    checkLimits(user: Id, start: number, zone: string, role: 'owner' | 'member', except: Id[] = []): void {
      const active = activities
        .all()
        .filter(one => !activities.isOver(one) && one.moderation !== 'rejected' && !except.includes(one.id))
      if (role === 'owner' && active.filter(({ host }) => host === user).length >= MAX_ACTIVE) {
        refuse('activity_create_limit')
      }
      if (
        role === 'member' &&
        active.filter(one => activities.members(one).includes(user)).length >= MAX_ACTIVE
      ) {
        refuse('activity_join_limit')
      }
      if ((activities.limits(user, zone, except).per_day[dayOf(start, zone)] ?? 0) >= MAX_PER_DAY) {
        refuse('activity_daily_limit')
      }
    },

    /** Gives up the plans that the user wants to replace. */
    replace(user: User, ids: Id[] = []): { id: Id }[] {
      const replaced = ids.flatMap(id => table.get(id) ?? []).filter(one => activities.isIn(one, user.id))
      for (const activity of replaced) {
        if (activity.host === user.id) world.hostOffers.stepDown(activity)
        else world.joining.release(activity, user.id, 'cancelled')
      }
      return replaced.map(({ id }) => ({ id }))
    },

    /** Tells whoever watches the area; they read their list again. */
    changed({ lat, lng, moderation }: Activity): void {
      if (moderation === 'approved') world.watchers.tell({ lat, lng })
    },

    cancel(activity: Activity, by: Id | null, hadMembers = activities.members(activity).length > 0): void {
      if (activities.isOver(activity)) return
      const everyone = activities.everyone(activity)
      activity.cancelled = true
      for (const request of activity.requests) {
        if (['pending', 'accepted'].includes(request.status)) {
          world.joining.setStatus(activity, request, 'cancelled')
        }
      }
      activity.waitlist = []
      if (hadMembers) {
        sockets.toUsers(everyone, 'meetup:ended', {
          room_id: activity.id,
          intent_id: activity.id,
          reason: 'cancelled',
          ended_by: by,
          ended_at: clock.iso(),
        })
      }
      world.chats.close(activity.id, everyone)
      activities.changed(activity)
    },

    /** Loads one of a seed, whatever the rules say. */
    seed({ key, draft, start_minutes, moderation = 'approved' }: SeededActivity, host: Id): Activity {
      const start = start_minutes === undefined ? undefined : clock.iso(start_minutes * 60_000)
      const activity = add(
        host,
        {
          activity_type: 'coffee',
          destination: { name: 'Harbour Café', lat: 32.0021, lng: 34.7381 },
          travel_mode: 'walking',
          target_gender: 'all',
          ...FALLBACK,
          ttl_minutes: 60,
          max_participants: 4,
          scheduled_at: start,
          ...draft,
        },
        key,
      )
      activity.moderation = moderation
      return activity
    },

    /** What a reviewer or the time does to it. */
    change(activity: Activity, change: ActivityChange): void {
      if (change.reason_label !== undefined) activity.reason_label = change.reason_label
      if (change.starts_at) activity.starts_at = Date.parse(change.starts_at)
      if (change.expires_at) activity.expires_at = Date.parse(change.expires_at)
      if (change.starts_at || change.expires_at) planEnd(activity)
      const status = change.moderation ?? activity.moderation
      const isNews = status !== activity.moderation && status !== 'pending_review'
      activity.moderation = status
      activities.changed(activity)
      if (!isNews) return
      const approved = status === 'approved'
      sockets.toUser(activity.host, 'app:notice', {
        key: `intent_moderated:${activity.id}:${status}`,
        title: approved ? 'Your activity is published' : "Your activity wasn't published",
        body: approved
          ? 'Others can find it now.'
          : (activity.reason_label ?? 'You can ask for another review.'),
        type: 'intent_moderated',
        data: { type: 'intent_moderated', intent_id: activity.id, status },
      })
      if (approved) world.wishes.match(activity)
    },

    /** A block ends what the two still wanted of each other, and what they hear of each other where both are in. */
    separate(a: Id, b: Id): void {
      for (const activity of table.values()) {
        if (activities.isIn(activity, a) && activities.isIn(activity, b)) {
          world.chats.closeDeserted(activity)
          world.liveMeetups.separate(activity, a, b)
        }
        if (![a, b].includes(activity.host)) continue
        const asking = activity.host === a ? b : a
        world.hostOffers.passOver(activity, asking)
        activity.waitlist = activity.waitlist.filter(one => one !== asking)
        const request = activity.requests.find(({ user, status }) => user === asking && status === 'pending')
        if (request) world.joining.setStatus(activity, request, 'cancelled')
      }
    },
    removeFromLive(by: Id, whom: Id): boolean {
      const shared = activities
        .all()
        .filter(one => activities.isLive(one) && activities.isIn(one, by) && activities.isIn(one, whom))
      for (const activity of shared) {
        if (activity.host === whom) world.hostOffers.stepDown(activity)
        else world.joining.release(activity, whom, 'removed')
      }
      return shared.length > 0
    },

    /** Meetups that took place with both in them. */
    together: (a: Id, b: Id) =>
      activities
        .all()
        .filter(
          one =>
            !one.cancelled &&
            one.expires_at <= clock.now() &&
            activities.isIn(one, a) &&
            activities.isIn(one, b),
        ),
    shared: (a: Id, b: Id): ActivityType[] =>
      activities.together(a, b).map(({ activity_type }) => activity_type),
    metWith(a: Id, b: Id): { meetups: number; last_met_at?: Iso } {
      const ends = activities.together(a, b).map(({ expires_at }) => expires_at)
      return { meetups: ends.length, ...(ends.length > 0 && { last_met_at: iso(Math.max(...ends)) }) }
    },
    countShare: (user: Id) => void shares.set(user, (shares.get(user) ?? 0) + 1),
    stats(user: Id): ParticipationStats {
      const hosted = activities
        .all()
        .filter(one => one.host === user && !one.cancelled && one.expires_at <= clock.now())
      return {
        friends: friends.of(user).length,
        hosted: hosted.length,
        people_came: hosted.reduce((sum, one) => sum + activities.members(one).length, 0),
        punctuality: { score: null, detected: 0 },
        shares: shares.get(user) ?? 0,
        badges: [],
      }
    },
  }

  function add(host: Id, draft: IntentDraft, key: string | null = null): Activity {
    const now = clock.now()
    const { scheduled_at, ttl_minutes, replace_conflict_ids: _, ...rest } = draft
    const starts_at = scheduled_at ? Date.parse(scheduled_at) : null
    const activity: Activity = {
      ...rest,
      id: key ? idOf(`activity ${key}`) : randomUUID(),
      key,
      host,
      created_at: now,
      starts_at,
      expires_at: (starts_at ?? now) + ttl_minutes * 60_000,
      moderation:
        draft.max_participants >= REVIEWED_FROM || draft.intent_category ? 'pending_review' : 'approved',
      reason_label: null,
      review_requested: false,
      cancelled: false,
      requests: [],
      waitlist: [],
      invited: new Set(),
      cover: null,
      code: newCode(12),
    }
    table.set(activity.id, activity)
    planEnd(activity)
    return activity
  }

  function planEnd(activity: Activity): void {
    const end = activity.expires_at
    clock.at(end, () => {
      if (activity.expires_at === end && !activity.cancelled) activities.changed(activity)
    })
    world.chats.planClosing(activity)
  }

  function appear(activity: Activity): void {
    activities.changed(activity)
    world.wishes.match(activity)
  }

  const place = record({ name: text(1, 80), lat, lng })

  http.signedIn('POST /intents', ({ user, body, zone }): CreatedIntent => {
    const draft = read(body, {
      activity_type: text(2, 40),
      custom_title: optional(text(1, 80)),
      destination: place,
      destination_zone_ack: optional(oneOf('area_a', 'area_b', 'area_c')),
      travel_mode: oneOf('driving', 'walking', 'cycling'),
      target_gender: oneOf('all', 'female_only', 'male_only'),
      visibility: optional(is('friends')),
      visible_group_ids: optional(list(id)),
      allow_nominations: optional(is(true)),
      age_range: optional(is('any_adult')),
      again_of: optional(id),
      for_wish_of: optional(id),
      description: optional(text(1, 1000)),
      lat,
      lng,
      ttl_minutes: whole(1, 720),
      intent_category: optional(oneOf('community_volunteer', 'volunteer')),
      max_participants: whole(2, 50),
      scheduled_at: optional(moment),
      replace_conflict_ids: optional(list(id)),
    })
    if (draft.activity_type === 'custom' && !draft.custom_title) refuse('validation_error')
    if (!user.profile?.birth_date) refuse('birth_date_required')
    if (draft.target_gender !== 'all') {
      if (!user.profile.gender) refuse('gender_required')
      if (draft.target_gender !== `${user.profile.gender}_only`) refuse('target_gender_not_allowed')
    }
    world.groups.checkOwn(user.id, draft.visible_group_ids ?? [])
    const now = clock.now()
    const start = draft.scheduled_at ? Date.parse(draft.scheduled_at) : now
    // a minute's grace: the phone's clock, and the way here
    if (start < now - 60_000 || start >= endOfDay(now, zone, DAYS_AHEAD)) refuse('invalid_schedule')
    checkDestination(world, draft, draft.destination, draft.destination_zone_ack)
    const [other] = activities.clashes(
      user.id,
      start,
      start + draft.ttl_minutes * 60_000,
      draft.replace_conflict_ids,
    )
    if (other) activities.refuseClash(user.id, other)
    activities.checkLimits(user.id, start, zone, 'owner', draft.replace_conflict_ids)
    activities.replace(user, draft.replace_conflict_ids)

    const activity = add(user.id, draft)
    places.rememberArea(user.id, draft)
    if (draft.again_of) {
      const earlier = table.get(draft.again_of)
      const others = earlier ? activities.company(earlier, user.id) : []
      sockets.toUsers(others, 'intent:again', { intent_id: activity.id })
    }
    for (const group of draft.visible_group_ids ?? []) world.groups.use(group)
    if (activity.moderation === 'approved') appear(activity)
    return {
      id: activity.id,
      activity_type: activity.activity_type,
      custom_title: activity.custom_title ?? null,
      description: activity.description ?? null,
      starts_at: plannedStart(activity),
      expires_at: iso(activity.expires_at),
      max_participants: activity.max_participants,
      visibility: activity.visibility ?? 'public',
      lat: activity.lat,
      lng: activity.lng,
      moderation: { status: activity.moderation },
    }
  })

  http.signedIn('GET /intents/:id', ({ user, params }): IntentState => {
    const activity = activities.find(params.id, user)
    return {
      moderation: { status: activity.moderation },
      expires_at: iso(activity.expires_at),
      ...activities.pointFor(activity, user.id),
    }
  })
  http.signedIn('DELETE /intents/:id', ({ user, params }) =>
    activities.cancel(activities.own(params.id, user), user.id),
  )

  http.signedIn('POST /intents/:id/cover', ({ user, params, parts }) => {
    const photo = readPhoto(parts, 'file')
    const activity = activities.own(params.id, user)
    activity.cover = new FileReply(photo.type, photo.data)
    activities.changed(activity)
  })
  http.signedIn(
    'GET /intents/:id/cover',
    ({ user, params }) => activities.find(params.id, user).cover ?? refuse('not_found'),
  )

  return activities
}

export type Activities = ReturnType<typeof activities>
