import { useState } from 'react'
import { codeOf } from '../services/client'
import { retryAtMs, secondsUntil } from './countdown'
import { attemptsLeft } from './mfaCode'
import { useTicks } from './useTicks'

/** Where the server doesn't say how long. */
const LOCKED_MS = 60_000
const RATE_LIMITED_MS = 30_000

/** What a screen that takes a code waits for. Times in epoch milliseconds; null: nothing. */
export interface CodeWaits {
  /** When another code may be asked for. */
  resendAt: number | null
  /** So many were asked for that the server sends none until then. */
  limitUntil: number | null
  /** After too many wrong codes; from the second time on it lasts longer. */
  lock: { until: number; tier: number } | null
  attemptsLeft: number | null
}

export const NO_WAITS: CodeWaits = { resendAt: null, limitUntil: null, lock: null, attemptsLeft: null }

/** With the lock that a refusal begins; null: it begins none. A new code can be had as soon as the lock ends. */
function locked(waits: CodeWaits, error: unknown, now: number): CodeWaits | null {
  const { details, retryAfter } = Object(error)
  const isStepUp = codeOf(error) === 'step_up_locked'
  if (!isStepUp && codeOf(error) !== 'otp_locked') return null
  const until = retryAtMs(details, retryAfter, now) ?? (isStepUp ? now + LOCKED_MS : null)
  if (until === null) return null
  const { tier } = Object(details)
  return {
    ...waits,
    attemptsLeft: null,
    resendAt: until,
    lock: { until, tier: typeof tier === 'number' ? tier : 1 },
  }
}

export function waitsAfterWrongCode(waits: CodeWaits, error: unknown, now: number): CodeWaits {
  switch (codeOf(error)) {
    case 'step_up_invalid':
      return { ...waits, attemptsLeft: attemptsLeft(error) }
    case 'step_up_expired':
      return { ...waits, attemptsLeft: null, resendAt: null } // only a new code helps
    default:
      return locked(waits, error, now) ?? waits
  }
}

/** After a refusal to send another code. */
export function waitsAfterNoCode(waits: CodeWaits, error: unknown, now: number): CodeWaits {
  const withLock = locked(waits, error, now)
  if (withLock) return withLock
  const { details, retryAfter } = Object(error)
  const code = codeOf(error)
  const retryAt =
    retryAtMs(details, retryAfter, now) ?? (code === 'rate_limited' ? now + RATE_LIMITED_MS : null)
  if (retryAt === null) return waits
  return code === 'otp_rate_limited' ? { ...waits, limitUntil: retryAt } : { ...waits, resendAt: retryAt }
}

/** Whether the countdowns say all there is to say about a refusal. */
export function countdownsTell(before: CodeWaits, after: CodeWaits): boolean {
  return before.lock !== after.lock || before.limitUntil !== after.limitUntil
}

/** In seconds. */
export interface Waiting {
  lock: number
  resend: number
  isLimited: boolean
  /** The lock is over, and the user has not got a new code yet. */
  isUnlocked: boolean
}

export function waiting({ resendAt, limitUntil, lock }: CodeWaits, now: number): Waiting {
  const lockedFor = secondsUntil(lock?.until, now)
  const limitedFor = secondsUntil(limitUntil, now)
  return {
    lock: lockedFor,
    resend: Math.max(secondsUntil(resendAt, now), limitedFor),
    isLimited: limitedFor > 0,
    isUnlocked: lock !== null && lockedFor === 0,
  }
}

/** Counts the seconds down on the screen. */
export function useCodeWaits(initial: () => CodeWaits) {
  const [waits, setWaits] = useState(initial)
  const left = waiting(waits, Date.now())
  useTicks(left.lock > 0 || left.resend > 0)
  return { waits, setWaits, left }
}
