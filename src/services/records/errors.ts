import type { Iso } from './common'

// further fields are named with the code that carries them
export type ErrorBody = {
  error: string // the code; absent reads as 'unknown_error'
  code?: 'TOS_UPDATE_REQUIRED' // the only value read here
  details?: unknown // JSON calls; the app takes `fields` when this is absent
  fields?: Record<string, unknown>
  reason?: string // uploads; the app takes `details` when this is absent
  retry_after?: number // seconds
  attempts_left?: number // codes by e-mail, authenticator or step-up. This and the next four
  max_attempts?: number // only without `details` and `fields`, which would hide them
  retry_at?: Iso
  lockout_seconds?: number
  tier?: number // 1 first lock, 2 or more a repeated one
  support?: 'self_harm' // `support` and `wellbeing` may also come with a success
  wellbeing?: boolean
}
