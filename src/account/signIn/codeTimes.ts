import { retryAtMs, secondsUntil } from '../countdown'

const RESEND_SECONDS = 60

/** What the code screen waits for, in epoch milliseconds. */
export interface CodeTimes {
  /** When another code may be asked for. */
  resendAt: number
  /** So many were asked for that the server sends none until then. */
  limitUntil: number | null
  /** After too many wrong codes; from the second time on it lasts longer. */
  lock: { until: number; tier: number } | null
}

/** How the sign-in screen hands them over: as texts, in the address of the code screen. */
export interface OpeningTimes {
  /** Seconds. */
  resendIn?: string
  lockedUntil?: string
  limitUntil?: string
}

export function openingTimes({ resendIn, lockedUntil, limitUntil }: OpeningTimes, now: number): CodeTimes {
  const ahead = (text?: string) => (Number(text) > now ? Number(text) : null)
  const until = ahead(lockedUntil)
  return {
    resendAt: now + (Number(resendIn) || RESEND_SECONDS) * 1000,
    limitUntil: ahead(limitUntil),
    lock: until === null ? null : { until, tier: 1 },
  }
}

/**
 * A refusal to send a code that leads to the code screen all the same, since an earlier code may still be entered
 * there; null: it doesn't.
 */
export function openingAfter(error: unknown, now: number): OpeningTimes | null {
  const { code, details, retryAfter } = Object(error)
  if (code === 'otp_cooldown') return { resendIn: String(retryAfter ?? RESEND_SECONDS) }
  const retryAt = retryAtMs(details, retryAfter, now)
  if (retryAt === null) return null
  if (code === 'otp_locked') return { resendIn: '0', lockedUntil: String(retryAt) }
  if (code === 'otp_rate_limited') return { resendIn: '0', limitUntil: String(retryAt) }
  return null
}

/** With the lock that a refusal begins; null: it begins none. A new code can be had as soon as the lock ends. */
export function timesLocked(times: CodeTimes, error: unknown, now: number): CodeTimes | null {
  const { code, details, retryAfter } = Object(error)
  const until = code === 'otp_locked' ? retryAtMs(details, retryAfter, now) : null
  if (until === null) return null
  const { tier } = Object(details)
  return { ...times, resendAt: until, lock: { until, tier: typeof tier === 'number' ? tier : 1 } }
}

/** After a refusal to send another code. `isTold`: the countdowns say all there is to say about it. */
export function timesRefused(
  times: CodeTimes,
  error: unknown,
  now: number,
): { times: CodeTimes; isTold: boolean } {
  const locked = timesLocked(times, error, now)
  if (locked) return { times: locked, isTold: true }
  const { code, details, retryAfter } = Object(error)
  const retryAt = retryAtMs(details, retryAfter, now)
  if (retryAt === null) return { times, isTold: false }
  if (code === 'otp_rate_limited') return { times: { ...times, limitUntil: retryAt }, isTold: true }
  return { times: { ...times, resendAt: retryAt }, isTold: false }
}

/** In seconds. */
export interface Waiting {
  lock: number
  resend: number
  isLimited: boolean
  /** The lock is over, and the user has not got a new code yet. */
  isUnlocked: boolean
}

export function waiting({ resendAt, limitUntil, lock }: CodeTimes, now: number): Waiting {
  const locked = secondsUntil(lock?.until, now)
  const limited = secondsUntil(limitUntil, now)
  return {
    lock: locked,
    resend: Math.max(secondsUntil(resendAt, now), limited),
    isLimited: limited > 0,
    isUnlocked: lock !== null && locked === 0,
  }
}
