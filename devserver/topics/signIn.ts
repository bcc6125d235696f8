/*
 * Signs people in by an e-mailed code or a Google token, and lets suspended users appeal. Both
 * ways check the terms, find or add the account and end in finish, which refuses a suspended user
 * and hands everyone else to the second factor. The session starts only in the callback passed
 * there. A suspended user gets a short-lived token instead, which the appeal calls accept in place
 * of a session.
 */
import { randomBytes } from 'node:crypto'
import type { Appeal, MfaChallenge, SignInReply } from '../../src/services/records/account'
import { read, text } from '../core/input.ts'
import type { Headers, User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import { limitTries } from '../core/tries.ts'
import type { World } from '../world'

const CODE_MS = 600_000
const NEXT_CODE_S = 30
const CODES_AN_HOUR = 5
const HOUR_MS = 3_600_000
/**
 * In order: the first lock lasts 15 minutes, the next an hour.
 */
const LOCKS_MS = [900_000, 3_600_000] as const
const APPEAL_MS = 3_600_000

export function signInCalls(world: World): void {
  const { http, clock, codes, people, settings } = world
  // By lowered address. The times stay after a code is used, because the gap and the hourly limit
  // are worked out from them.
  const sent = world.keep(new Map<string, { code: string; times: number[] }>())
  const appealTokens = world.keep(new Map<string, { user: User; expires: number }>())
  const tries = limitTries(world, 'otp_locked', ...LOCKS_MS)

  // Returns undefined for anything that is not an address. Lowering it here makes all spellings
  // share one account, one code and one count of tries.
  function email(value: unknown): string | undefined {
    const address = text(3, 254)(value)?.toLowerCase()
    return address && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address) ? address : undefined
  }

  function readTerms(body: unknown): string {
    // A missing body becomes an empty object and so fails with terms_not_accepted. Only a real
    // true counts, not the text.
    const { tos_accepted, tos_version, is_over_18 } = (body ?? {}) as Record<string, unknown>
    if (tos_accepted !== true) refuse('terms_not_accepted')
    if (is_over_18 !== true) refuse('age_confirmation_required')
    if (tos_version !== settings.terms_version) refuse('tos_version_mismatch')
    return settings.terms_version
  }

  // Holds unless an appeal was approved or the end has passed; no end means it lasts. The times
  // are compared as text, which works while both have the same ISO form.
  function isSuspended({ suspended }: User): boolean {
    return (
      suspended !== false &&
      suspended.appeal?.status !== 'approved' &&
      (!suspended.until || suspended.until > clock.iso())
    )
  }

  function finish(
    user: User,
    terms: string,
    headers: Headers,
    more?: Partial<SignInReply>,
  ): SignInReply | MfaChallenge {
    if (user.suspended && isSuspended(user)) {
      const appeal_token = randomBytes(24).toString('base64url')
      appealTokens.set(appeal_token, { user, expires: clock.now() + APPEAL_MS })
      const { appeal, until } = user.suspended
      refuse('user_inactive', { suspended: true, appeal_token, appeal, suspended_until: until })
    }
    // The accepted terms are noted only once the second factor is passed; an abandoned challenge
    // leaves the account as it was.
    return world.secondFactor.ask(user, headers, device => {
      user.terms_accepted = terms
      return { ...people.signIn(user, device), ...more }
    })
  }

  http.open('POST /auth/email/request-otp', ({ body }) => {
    const { email: address } = read(body, { email, locale: text(2, 10) })
    tries.refuseLocked(address)
    const now = clock.now()
    const times = (sent.get(address)?.times ?? []).filter(time => time > now - HOUR_MS)
    // With the last code sent 12 s ago this gives 18,000 and a retry_after of 18. Without an
    // earlier code the result is far below zero.
    const wait = (times.at(-1) ?? 0) + NEXT_CODE_S * 1000 - now
    if (wait > 0) refuse('otp_cooldown', { retry_after: Math.ceil(wait / 1000) })
    if (times.length === CODES_AN_HOUR) {
      // There is room again when the oldest of the five is an hour old.
      const next = times[0]! + HOUR_MS
      refuse('otp_rate_limited', {
        retry_at: new Date(next).toISOString(),
        retry_after: Math.ceil((next - now) / 1000),
      })
    }
    // Only the newest code is valid, as it overwrites the one before. Refused requests never get
    // here and so do not count.
    sent.set(address, { code: codes.send('sign_in', address), times: [...times, now] })
    return { resend_in: NEXT_CODE_S }
  })

  http.open('POST /auth/email/verify-otp', ({ body, headers }) => {
    const { email: address, code } = read(body, { email, code: text(6, 6) })
    // Read before the code is compared, so wrong terms cost no try and leave the code usable.
    const terms = readTerms(body)
    tries.refuseLocked(address)
    const wanted = sent.get(address)
    if (!wanted?.code || wanted.times.at(-1)! + CODE_MS <= clock.now()) refuse('otp_expired')
    if (wanted.code !== code) tries.wrong(address, 'otp_invalid')
    tries.right(address)
    wanted.code = '' // once
    // A new account is made only now, after the address is proved by its code.
    return finish(people.byEmail(address) ?? people.add(address), terms, headers)
  })

  http.open('POST /auth/google/nonce', () => ({ nonce: randomBytes(24).toString('base64url') }))

  http.open('POST /auth/google', ({ body, headers }) => {
    const { idToken } = read(body, { idToken: text(1, 8000) })
    const terms = readTerms(body)
    const address = email(/^dev:(.+)$/.exec(idToken)?.[1]) ?? refuse('google_token_invalid')
    const name = address.split('@')[0]!
    const given_name = name[0]!.toUpperCase() + name.slice(1)
    return finish(people.byEmail(address) ?? people.add(address), terms, headers, {
      google_profile: {
        given_name,
        family_name: 'Google',
        name: `${given_name} Google`,
        picture: `${world.url}/media/google.png`,
      },
    })
  })

  function appealing(token: string | undefined): User & { suspended: { appeal?: Appeal } } {
    const known = token ? appealTokens.get(token) : undefined
    if (!known || known.expires <= clock.now()) refuse('unauthorized')
    const { user } = known
    if (!user.suspended) refuse('not_suspended')
    return user as ReturnType<typeof appealing>
  }

  http.open('GET /appeals/me', ({ token }) => {
    const { appeal } = appealing(token).suspended
    return { appeal: appeal ?? null, can_appeal: !appeal }
  })

  http.open('POST /appeals', ({ token, body }) => {
    const { suspended } = appealing(token)
    read(body, { details: text(10, 1000) })
    // One appeal per suspension, whatever came of it: an open one is still pending, any other has
    // used up the chance.
    if (suspended.appeal)
      refuse(suspended.appeal.status === 'open' ? 'appeal_pending' : 'appeal_limit_reached')
    suspended.appeal = { status: 'open' }
    return suspended.appeal
  })
}
