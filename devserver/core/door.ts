import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { Appeal, LegalStatus } from '../../src/services/records/account'
import type {
  IntentDraft,
  ModerationStatus,
  SeasonalSuggestions,
} from '../../src/services/records/activities'
import type { AppConfig, Broadcast, Holiday } from '../../src/services/records/app'
import type { ActivityType, Id, Iso } from '../../src/services/records/common'
import type { FriendGroup } from '../../src/services/records/friends'
import type { Wish } from '../../src/services/records/joining'
import type { IpLocation } from '../../src/services/records/places'
import type { TagKind, UserProfile } from '../../src/services/records/profile'
import type { ServerNews } from '../../src/services/records/socket'
import type { ActivityChange } from '../topics/activities'
import { SUGGESTIONS } from '../topics/suggestions.ts'
import type { World } from '../world'
import type { Fault } from './faults'
import { isMeant } from './faults.ts'
import { emptyProfile, type User } from './people.ts'
import { Refusal, refuse } from './refusal.ts'
import { FALLBACK, sample } from './sample.ts'

/** By the key that a seed gave to somebody or something. */
export type Ids = Record<string, Id>

export interface DevSettings {
  /** For everything but this door and the app's own files; sockets break off without a goodbye. */
  down: false | 'cut' | '503'
  min_supported: string | null
  /** A country that is not served: every call is refused. */
  region_block: string | null
  terms_version: string
  upcoming_terms: LegalStatus['upcoming'] | null
  app_config: AppConfig
  lab_link_visible: boolean
  server_info: boolean
  holiday: Holiday | null
  broadcasts: Broadcast[]
  ip_location: IpLocation
  weather: SeasonalSuggestions['weather'] | null
  /** New photos wait for a review. */
  review_photos: boolean
  handshake_pin: boolean
}

export interface DevUser {
  /** Null: not set up yet. */
  profile: Partial<UserProfile> | null
  interests: Partial<Record<TagKind, string[]>>
  terms_accepted: string | null
  totp_secret: string | null
  mfa_by_email: boolean
  suspended: false | { until?: Iso; appeal?: Appeal }
  deletion_at: Iso | null
}

export interface Seed {
  users?: (Partial<DevUser> & { key: string; email?: string })[]
  friends?: [string, string][]
  friend_requests?: [from: string, to: string][]
  blocks?: [by: string, whom: string][]
  groups?: {
    key: string
    owner: string
    name: string
    members: string[]
    sharing?: FriendGroup['sharing']
  }[]
  activities?: {
    key: string
    host: string
    /** What is missing is filled in. */
    draft?: Partial<IntentDraft>
    /** From now, below 0 for the past; absent: now. */
    start_minutes?: number
    members?: string[]
    pending?: string[]
    waitlist?: string[]
    moderation?: ModerationStatus
  }[]
  chats?: {
    /** An activity's key, or two friends. */
    room: string | [string, string]
    /** A number makes that many texts. */
    messages: number | { from: string; body: string; minutes_ago: number }[]
  }[]
  wishes?: { user: string; activity_type: ActivityType; audience?: Wish['audience']; minutes?: number }[]
}

export function firstSettings(): DevSettings {
  return {
    down: false,
    min_supported: null,
    region_block: null,
    terms_version: '1.5.0',
    upcoming_terms: null,
    app_config: { lab_allowed: true, sms_verification_enabled: true, sms_share_enabled: true },
    lab_link_visible: false,
    server_info: true,
    holiday: null,
    broadcasts: [],
    ip_location: { ...FALLBACK, city: 'Rishon LeZion', country: 'IL' },
    weather: { condition: 'clear', temperature_c: 24 },
    review_photos: false,
    handshake_pin: false,
  }
}

function changeUser(world: World, user: User, change: Partial<DevUser>): void {
  const { profile, interests, deletion_at, ...rest } = change
  Object.assign(user, rest)
  if (profile === null) user.profile = null
  else if (profile) user.profile = { ...(user.profile ?? emptyProfile(user.key ?? 'Somebody')), ...profile }
  for (const kind of Object.keys(interests ?? {}) as TagKind[]) {
    user.interests[kind] = interests![kind]!.map((label, i) => {
      const known = SUGGESTIONS[kind].find(suggestion => suggestion.includes(label))
      return { id: `${kind}-${i}`, label, activity_type: known?.[0] ?? null }
    })
  }
  if (deletion_at !== undefined) world.people.planRemoval(user, deletion_at)
  if (change.suspended) world.people.endSessions(user)
}

/** Loads the accounts; the other parts of the server read the rest of a seed. */
export function seedPeople(world: World, seed: Seed, ids: Ids): void {
  for (const { key, email, ...state } of seed.users ?? []) {
    const user = world.people.add(email ?? `${key}@dev.test`, key)
    ids[key] = user.id
    changeUser(world, user, { terms_accepted: world.settings.terms_version, profile: {}, ...state })
  }
}

/** What tests and the people at the keyboard may do behind the app's back. Not logged, never refused or late. */
export function openDoor(world: World, app: FastifyInstance): void {
  const { clock, people, faults, sockets } = world
  type Params = { Params: Record<string, string>; Querystring: Record<string, string> }

  function on<T = Record<string, never>>(
    call: string,
    run: (body: T, request: FastifyRequest<Params>) => unknown,
  ): void {
    const [method, path] = call.split(' ') as [string, string]
    app.route<Params>({
      method,
      url: `/__dev${path}`,
      handler: async (request, reply) => {
        clock.settle()
        try {
          const sent = (request.body as Buffer | undefined)?.toString()
          const result = await run(JSON.parse(sent || '{}') as T, request)
          return reply.code(result === undefined ? 204 : 200).send(result)
        } catch (error) {
          if (error instanceof Refusal) return reply.code(error.status).send(error.body)
          if (error instanceof SyntaxError) return reply.code(400).send({ error: 'validation_error' })
          throw error
        }
      },
    })
  }

  const time = () => ({ now: clock.iso(), frozen: clock.isFrozen() })

  on<{ seed?: 'default' | 'empty' | Seed }>('POST /reset', ({ seed = 'default' }) => ({
    ids: world.reset(seed === 'default' ? sample : seed === 'empty' ? {} : seed),
  }))
  on<Seed>('POST /seed', seed => ({ ids: world.seed(seed) }))

  on<{ user: string; install_id?: string }>('POST /sign-in', ({ user, install_id }) =>
    people.signIn(people.find(user), install_id ? { 'x-install-id': install_id } : {}),
  )
  on('GET /codes', (_, { query }) => {
    const name = query.user ?? refuse('validation_error')
    // an address may have a code before it has an account
    const user = name.includes('@') ? people.byEmail(name) : people.find(name)
    const shown = user && world.secondFactor.present(user)
    return {
      codes: [
        ...(shown ? [{ kind: 'mfa', code: shown, sent_at: clock.iso() }] : []), // of the authenticator
        ...world.codes.of(user?.email ?? name.toLowerCase()),
      ],
    }
  })

  on('GET /clock', time)
  on<{ now?: Iso; advance_ms?: number; frozen?: boolean }>('POST /clock', change => {
    if (change.frozen !== undefined) clock.freeze(change.frozen)
    const target = change.now ? Date.parse(change.now) : clock.now() + (change.advance_ms ?? 0)
    if (!(target >= clock.now())) {
      refuse('validation_error', { details: 'The clock only goes forward.' })
    }
    if (change.now || change.advance_ms) clock.moveTo(target)
    return time()
  })

  on<Fault>('POST /faults', fault => {
    if (!/^\S+ \S+$/.test(fault.on ?? '')) refuse('validation_error', { details: { on: 'invalid' } })
    return { id: faults.add(fault) }
  })
  on('DELETE /faults', () => faults.remove())
  on('DELETE /faults/:id', (_, { params }) => faults.remove(params.id))

  on<{ to: string; event: keyof ServerNews; payload?: object }>('POST /events', ({ to, event, ...sent }) => {
    const payload = sent.payload as ServerNews[typeof event]
    if (to === 'all') sockets.toAll(event, payload)
    else if (to.startsWith('room:')) {
      const room = to.slice('room:'.length)
      const activity = world.activities.all().find(({ key }) => key === room)
      sockets.toRoom(activity?.id ?? room, event, payload)
    } else sockets.toUser(people.find(to).id, event, payload)
  })
  on<{ user?: string; revoke?: true; lost?: true }>('POST /sockets/close', ({ user, revoke, lost }) => {
    const whom = user === undefined ? people.all() : [people.find(user)]
    for (const one of whom) {
      if (lost) sockets.breakOff(one.id)
      else if (revoke) people.endSessions(one)
      else sockets.close(one.id)
    }
  })
  on<{ message: string; user?: string; times?: number }>('POST /sockets/refuse', ({ message, user, times }) =>
    sockets.refuse(message, user ? people.find(user).id : undefined, times),
  )

  on('GET /calls', (_, { query }) => {
    const user = query.user ? people.find(query.user).id : undefined
    return {
      calls: world.http
        .calls()
        .filter(
          call =>
            call.n > Number(query.after ?? 0) &&
            (!user || call.user === user) &&
            (!query.path || isMeant(`* ${query.path}`, call.on, `* ${call.path}`)),
        ),
    }
  })

  on<Partial<DevSettings>>('PATCH /settings', change => {
    Object.assign(world.settings, change)
    if (change.down) sockets.breakOff()
    if (change.app_config) sockets.toAll('app:config_changed', { reason: 'release' })
    if (change.broadcasts) sockets.toAll('system:broadcast', {})
    return world.settings
  })
  on<Partial<DevUser>>('PATCH /users/:user', (change, { params }) =>
    changeUser(world, people.find(params.user!), change),
  )
  on<ActivityChange>('PATCH /activities/:activity', (change, { params }) =>
    world.activities.change(world.activities.named(params.activity!), change),
  )
}
