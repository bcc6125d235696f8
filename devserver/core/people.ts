import { createHash, createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto'
import type { Appeal, RefreshReply, SignInReply } from '../../src/services/records/account'
import type { Id, Iso, Person } from '../../src/services/records/common'
import type { Interest, TagKind, UserProfile } from '../../src/services/records/profile'
import type { World } from '../world'
import { refuse } from './refusal.ts'

export interface User {
  id: Id
  key: string | null
  email: string
  created_at: Iso
  profile: UserProfile | null
  /** What others see while a new photo waits for its review. */
  last_avatar_url: string | null
  interests: Record<TagKind, Interest[]>
  terms_accepted: string | null
  totp_secret: string | null
  mfa_by_email: boolean
  suspended: false | { until?: Iso; appeal?: Appeal }
  deletion_at: Iso | null
}

export interface Session {
  id: string
  user_id: Id
  install_id: string | null
  device_name: string | null
  platform: string
  app_version: string | null
  created_at: Iso
  last_seen_at: Iso
  push_token: string | null
  /** Until when an e-mailed code that was given in this session still counts. */
  stepped_up_until: number
  /** Each refresh token with the moment when a newer one took its place. */
  refresh_tokens: Map<string, number | null>
}

export type Headers = Record<string, string>

const ACCESS_MS = 3_600_000
const LOST_REPLY_MS = 60_000

/** The same id for the same name, so that a link or a test still finds it after a reset. */
export function idOf(name: string): Id {
  const hex = createHash('sha256').update(name).digest('hex')
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`
}

export function emptyProfile(name: string): UserProfile {
  return {
    display_name: name,
    last_name: null,
    phone: null,
    gender: 'female',
    birth_date: '1996-05-14',
    marital_status: null,
    avatar_url: null,
    avatar_pending: false,
    name_pending_review: false,
    is_phone_verified: false,
    activity_check_in_due: false,
  }
}

export function createPeople(world: World) {
  const signingKey = randomBytes(32)
  const users = world.keep(new Map<Id, User>())
  const sessions = world.keep(new Map<string, Session>())
  const onRemove: ((user: User) => void)[] = []

  const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  const sign = (text: string) => createHmac('sha256', signingKey).update(text).digest()

  function accessToken(session: Session): string {
    const issued = Math.floor(world.clock.now() / 1000)
    const claims = { sub: session.user_id, sid: session.id, iat: issued, exp: issued + ACCESS_MS / 1000 }
    const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ ...claims, jti: randomUUID() })}`
    return `${text}.${sign(text).toString('base64url')}`
  }

  function refreshToken(session: Session): string {
    for (const [token, replacedAt] of session.refresh_tokens) {
      session.refresh_tokens.set(token, replacedAt ?? world.clock.now())
    }
    const token = randomBytes(32).toString('base64url')
    session.refresh_tokens.set(token, null)
    return token
  }

  function claimsOf(token: string): { sub: Id; sid: string; iat: number; exp: number } | null {
    const [head, body, signature] = token.split('.')
    if (!head || !body || !signature) return null
    const given = Buffer.from(signature, 'base64url')
    const right = sign(`${head}.${body}`)
    if (given.length !== right.length || !timingSafeEqual(given, right)) return null
    return JSON.parse(Buffer.from(body, 'base64url').toString())
  }

  function endSession(session: Session): void {
    if (!sessions.delete(session.id)) return
    world.sockets.endSession(session.id)
  }

  const people = {
    all: () => [...users.values()],
    get: (id: Id) => users.get(id),
    byEmail: (email: string) => people.all().find(user => user.email === email.trim().toLowerCase()),

    /** By id, key or e-mail, as tests name somebody. */
    find(name: string): User {
      return (
        users.get(name) ??
        people.all().find(user => user.key === name) ??
        people.byEmail(name) ??
        refuse('user_not_found', { details: { user: name } })
      )
    },

    add(email: string, key: string | null = null): User {
      const user: User = {
        id: key ? idOf(`user ${key}`) : randomUUID(),
        key,
        email: email.trim().toLowerCase(),
        created_at: world.clock.iso(),
        profile: null,
        last_avatar_url: null,
        interests: { activity: [], topic_love: [], topic_avoid: [] },
        terms_accepted: null,
        totp_secret: null,
        mfa_by_email: false,
        suspended: false,
        deletion_at: null,
      }
      users.set(user.id, user)
      return user
    },

    /** Whoever keeps something of a user's forgets it here. */
    onRemove: (forget: (user: User) => void) => void onRemove.push(forget),

    remove(user: User): void {
      people.endSessions(user)
      for (const forget of onRemove) forget(user)
      users.delete(user.id)
    },

    /** Deletes the account at that moment, unless it was called off by then. */
    planRemoval(user: User, moment: Iso | null): void {
      user.deletion_at = moment
      if (!moment) return
      world.clock.at(Date.parse(moment), () => {
        if (user.deletion_at === moment) people.remove(user)
      })
    },

    person(id: Id): Person {
      const user = users.get(id)
      const profile = user?.profile
      const avatar_url = profile?.avatar_pending ? user!.last_avatar_url : profile?.avatar_url
      return { id, display_name: profile?.display_name ?? null, avatar_url: avatar_url ?? null }
    },

    name: (id: Id) => users.get(id)?.profile?.display_name ?? null,

    signIn(user: User, headers: Headers = {}): SignInReply {
      const now = world.clock.iso()
      const session: Session = {
        id: randomUUID(),
        user_id: user.id,
        install_id: headers['x-install-id'] ?? null,
        device_name: headers['x-device-name'] ?? null,
        platform: headers['x-device-platform'] ?? 'android',
        app_version: headers['x-app-version'] ?? null,
        created_at: now,
        last_seen_at: now,
        push_token: null,
        stepped_up_until: 0,
        refresh_tokens: new Map(),
      }
      // one session for each installation: a new sign-in there takes the place of the last
      if (session.install_id) {
        for (const other of people.sessions(user)) {
          if (other.install_id === session.install_id) endSession(other)
        }
      }
      sessions.set(session.id, session)
      return {
        user_id: user.id,
        email: user.email,
        token: accessToken(session),
        expires_in: ACCESS_MS / 1000,
        refresh_token: refreshToken(session),
        has_profile: user.profile !== null,
        ...(user.terms_accepted && { tos_version_accepted: user.terms_accepted }),
        ...(user.deletion_at && { deletion_pending: { scheduled_deletion_at: user.deletion_at } }),
      }
    },

    refresh(token: string, headers: Headers): RefreshReply {
      const session = [...sessions.values()].find(one => one.refresh_tokens.has(token))
      if (!session) refuse('refresh_invalid')
      const replacedAt = session.refresh_tokens.get(token) ?? null
      if (replacedAt !== null && world.clock.now() - replacedAt > LOST_REPLY_MS) {
        endSession(session) // somebody else may have the token
        refuse('refresh_reused')
      }
      session.app_version = headers['x-app-version'] ?? session.app_version
      return {
        token: accessToken(session),
        expires_in: ACCESS_MS / 1000,
        refresh_token: refreshToken(session),
      }
    },

    claimsOf,

    authenticate(token: string | undefined): { user: User; session: Session } | null {
      const claims = token ? claimsOf(token) : null
      if (!claims || claims.exp * 1000 <= world.clock.now()) return null
      const session = sessions.get(claims.sid)
      const user = users.get(claims.sub)
      if (!session || !user) return null
      session.last_seen_at = world.clock.iso()
      return { user, session }
    },

    sessions: (user: User) => [...sessions.values()].filter(session => session.user_id === user.id),
    endSession,
    endSessions(user: User): void {
      for (const session of people.sessions(user)) endSession(session)
    },
  }
  return people
}

export type People = ReturnType<typeof createPeople>
