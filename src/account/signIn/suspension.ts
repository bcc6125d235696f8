import { ApiError } from '../../services/client'
import type { Appeal, SuspensionBody } from '../../services/records/account'

export interface Suspension {
  /** Stands in for a session in the two calls about the appeal. */
  appealToken: string
  appeal: Appeal | null
  /** Null: no end is known. */
  until: Date | null
}

export type AppealState = Appeal['status'] | 'form' | 'none'

export const APPEAL_MIN = 10
export const APPEAL_MAX = 1000

/** What a refused sign-in says about a suspended account; null: it was refused for another reason. */
export function suspensionFrom(error: unknown): Suspension | null {
  if (!(error instanceof ApiError) || error.code !== 'user_inactive') return null
  const {
    suspended,
    appeal_token: appealToken,
    appeal,
    suspended_until: end,
  }: Partial<SuspensionBody> = Object(error.body)
  if (suspended !== true || typeof appealToken !== 'string' || !appealToken) return null
  const until = typeof end === 'string' ? new Date(end) : null
  return {
    appealToken,
    appeal: appeal && typeof appeal === 'object' ? appeal : null,
    until: until && !Number.isNaN(until.getTime()) ? until : null,
  }
}

export function appealLength(text: string): number {
  return text.trim().length
}

export function canSubmitAppeal(text: string): boolean {
  const length = appealLength(text)
  return length >= APPEAL_MIN && length <= APPEAL_MAX
}

/** A rejected appeal may be followed by another one, if the server allows it. */
export function appealState(appeal: Appeal | null, canAppeal: boolean): AppealState {
  if (appeal?.status === 'open' || appeal?.status === 'approved') return appeal.status
  if (canAppeal) return 'form'
  return appeal?.status === 'rejected' ? 'rejected' : 'none'
}
