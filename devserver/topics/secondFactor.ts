/*
 * Puts a second question between a right first sign-in step and the session, and manages the
 * authenticator and recovery codes behind it. ask either finishes at once or stores a challenge
 * holding the rest of the sign-in as a callback, which the verify call runs after a right code.
 * Setting up an authenticator takes begin, then confirm; until then its secret waits in enrolling
 * and does not affect sign-in. Wrong answers in all these calls count against one limit per user.
 */
import { randomBytes, randomInt } from 'node:crypto'
import type { MfaChallenge, RecoveryCodes, SignInReply } from '../../src/services/records/account'
import type { Id } from '../../src/services/records/common'
import { read, text } from '../core/input.ts'
import type { Headers, User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import { isTotp, newSecret, totp } from '../core/totp.ts'
import { limitTries } from '../core/tries.ts'
import type { World } from '../world'

interface Challenge {
  user: User
  method: MfaChallenge['method']
  /**
   * Null for an authenticator, whose code follows from the secret and the time. Null never equals
   * a sent text, so the comparison in verify then simply fails.
   */
  code: string | null
  expires: number
  /**
   * Gets the headers of the request that answers the challenge, not of the one that started it.
   */
  finish: (headers: Headers) => SignInReply
}

const CHALLENGE_MS = 600_000
const LOCK_MS = 900_000
const SYMBOLS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

export function maskEmail(email: string): string {
  return email.replace(/^(.)[^@]*/, '$1***')
}

export function secondFactor(world: World) {
  const { http, clock, codes } = world
  const challenges = world.keep(new Map<string, Challenge>())
  const enrolling = world.keep(new Map<Id, string>())
  const recovery = world.keep(new Map<Id, Set<string>>())
  // Counted by user and not by token, so a fresh challenge gives no fresh tries.
  const tries = limitTries(world, 'mfa_locked', LOCK_MS)

  function newRecoveryCodes(user: User): RecoveryCodes {
    const part = () => Array.from({ length: 5 }, () => SYMBOLS[randomInt(SYMBOLS.length)]).join('')
    const made = Array.from({ length: 10 }, () => `${part()}-${part()}`)
    // A new batch replaces the whole set, so codes left from an earlier batch stop working.
    recovery.set(user.id, new Set(made))
    return { recovery_codes: made }
  }

  /** Each works once. */
  function spendRecoveryCode(user: User, code: string): boolean {
    // Case and the hyphen are optional: abcde12345 and ABCDE-12345 both end up as ABCDE-12345, the
    // form in the set. The delete is also the test, as it returns true only for a code that was
    // still there.
    const plain = code.toUpperCase().replace('-', '')
    return recovery.get(user.id)?.delete(`${plain.slice(0, 5)}-${plain.slice(5)}`) ?? false
  }

  // Callers go on as if the code was right, so this relies on tries.wrong throwing. If it
  // returned, a wrong code would clear the count and pass.
  function check(user: User, isRight: boolean): void {
    if (!isRight) tries.wrong(user.id, 'mfa_invalid')
    tries.right(user.id)
  }
  const isPresent = (secret: string | null | undefined, code: string) =>
    !!secret && isTotp(secret, code, clock.now())

  http.open('POST /auth/mfa/verify', ({ body, headers }) => {
    const sent = read(body, { mfa_token: text(), code: text(6, 11) })
    const challenge = challenges.get(sent.mfa_token)
    if (!challenge || challenge.expires <= clock.now()) refuse('mfa_token_invalid')
    const { user } = challenge
    tries.refuseLocked(user.id)
    // The recovery code comes last because testing it spends it; a match further up stops the
    // chain first.
    check(
      user,
      challenge.code === sent.code ||
        isPresent(challenge.method === 'totp' ? user.totp_secret : null, sent.code) ||
        spendRecoveryCode(user, sent.code),
    )
    // Removed only after a right code, so a wrong one leaves the challenge open for another try
    // until it expires.
    challenges.delete(sent.mfa_token)
    return challenge.finish(headers)
  })

  http.open('POST /auth/mfa/resend', ({ body }) => {
    const challenge = challenges.get(read(body, { mfa_token: text() }).mfa_token)
    if (!challenge || challenge.expires <= clock.now()) refuse('mfa_token_invalid')
    // The new code replaces the old one, but the expiry stays where it was. For an authenticator
    // there is nothing to send and the call just succeeds.
    if (challenge.method === 'email') challenge.code = codes.send('mfa', challenge.user.email)
  })

  http.signedIn('GET /users/me/mfa', ({ user }) => ({
    totp_enabled: user.totp_secret !== null,
    recovery_codes_left: recovery.get(user.id)?.size ?? 0,
  }))

  http.signedIn('POST /users/me/mfa/totp/begin', ({ user, session }) => {
    world.stepUp.require(user, session)
    if (user.totp_secret) refuse('mfa_already_enrolled')
    const secret = newSecret()
    enrolling.set(user.id, secret)
    const label = encodeURIComponent(`Mevrando:${user.email}`)
    return { secret, otpauth_url: `otpauth://totp/${label}?secret=${secret}&issuer=Mevrando` }
  })

  http.signedIn('POST /users/me/mfa/totp/confirm', ({ user, body }) => {
    const { code } = read(body, { code: text(6, 6) })
    const secret = enrolling.get(user.id)
    tries.refuseLocked(user.id)
    // Without a begin there is no secret, which counts as a wrong code. That is why the secret is
    // certain to exist below.
    check(user, isPresent(secret, code))
    user.totp_secret = secret!
    enrolling.delete(user.id)
    return newRecoveryCodes(user)
  })

  http.signedIn('POST /users/me/mfa/recovery-codes', ({ user, body }) => {
    const { code } = read(body, { code: text(6, 11) })
    tries.refuseLocked(user.id)
    // Only the authenticator counts here; a recovery code cannot be used to make new ones.
    check(user, isPresent(user.totp_secret, code))
    return newRecoveryCodes(user)
  })

  http.signedIn('POST /users/me/mfa/totp/disable', ({ user, body }) => {
    const { code } = read(body, { code: text(6, 11) })
    tries.refuseLocked(user.id)
    check(user, isPresent(user.totp_secret, code) || spendRecoveryCode(user, code))
    user.totp_secret = null
    // Without this the old codes would still be accepted for a user who is asked by e-mail.
    recovery.delete(user.id)
  })

  return {
    /** What a sign-in ends with: the session, or first the question for a second code. */
    ask(user: User, headers: Headers, finish: Challenge['finish']): SignInReply | MfaChallenge {
      if (!user.totp_secret && !user.mfa_by_email) return finish(headers)
      // The authenticator wins if both ways are on, and then no e-mail is sent.
      const method = user.totp_secret ? 'totp' : 'email'
      const mfa_token = randomBytes(24).toString('base64url')
      const code = method === 'email' ? codes.send('mfa', user.email) : null
      challenges.set(mfa_token, { user, method, code, expires: clock.now() + CHALLENGE_MS, finish })
      return {
        mfa_required: true,
        mfa_token,
        method,
        ...(method === 'email' && { email_masked: maskEmail(user.email) }),
        recovery_allowed: (recovery.get(user.id)?.size ?? 0) > 0,
      }
    },
    /** What the user's authenticator shows now, also while it is being set up. */
    present(user: User): string | null {
      const secret = enrolling.get(user.id) ?? user.totp_secret
      return secret ? totp(secret, clock.now()) : null
    },
  }
}

export type SecondFactor = ReturnType<typeof secondFactor>
