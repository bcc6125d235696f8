import { codeOf } from '../../services/client'
import { type CodeWaits, NO_WAITS } from '../codeWaits'
import { retryAtMs } from '../countdown'

const RESEND_SECONDS = 60

/** What the sign-in screen hands over to the code screen: as texts, in its address. */
export interface OpeningTimes {
  /** Seconds. */
  resendIn?: string
  /** In epoch milliseconds, as the next one. */
  lockedUntil?: string
  limitUntil?: string
}

export function openingWaits({ resendIn, lockedUntil, limitUntil }: OpeningTimes, now: number): CodeWaits {
  const ahead = (text?: string) => (Number(text) > now ? Number(text) : null)
  const until = ahead(lockedUntil)
  return {
    ...NO_WAITS,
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
  const { details, retryAfter } = Object(error)
  const code = codeOf(error)
  if (code === 'otp_cooldown') return { resendIn: String(retryAfter ?? RESEND_SECONDS) }
  const retryAt = retryAtMs(details, retryAfter, now)
  if (retryAt === null) return null
  if (code === 'otp_locked') return { resendIn: '0', lockedUntil: String(retryAt) }
  if (code === 'otp_rate_limited') return { resendIn: '0', limitUntil: String(retryAt) }
  return null
}
