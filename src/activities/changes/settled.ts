import { codeOf } from '../../services/client'

const SETTLED: readonly (string | null)[] = [
  'reschedule_not_found',
  'suggestion_not_found',
  'suggestion_already_handled',
  'suggestion_withdrawn',
  'activity_ended',
  'intent_not_found',
]

/** Nobody waits for this answer any more: it was given on another phone, or what it was about is over. */
export function isSettled(error: unknown): boolean {
  return SETTLED.includes(codeOf(error))
}
