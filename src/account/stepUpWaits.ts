import type { StepUpFailure } from './stepUp'

/** What the sheet waits for after a code was sent or refused. Times in epoch milliseconds; null: nothing. */
export interface StepUpWaits {
  /** When another code may be asked for. */
  resendAt: number | null
  /** After too many wrong codes. */
  lockUntil: number | null
  attemptsLeft: number | null
}

export const NO_WAITS: StepUpWaits = { resendAt: null, lockUntil: null, attemptsLeft: null }

export function waitsAfter(waits: StepUpWaits, failure: StepUpFailure, now: number): StepUpWaits {
  switch (failure.kind) {
    case 'invalid':
      return { ...waits, attemptsLeft: failure.attemptsLeft }
    case 'expired':
      return { ...waits, attemptsLeft: null, resendAt: null } // only a new code helps
    case 'locked':
      return { ...waits, attemptsLeft: null, lockUntil: now + failure.retryAfter * 1000 }
    case 'rate_limited':
      return { ...waits, resendAt: now + failure.retryAfter * 1000 }
    default:
      return waits
  }
}
