import { currentSession } from './tokens'

/**
 * One call belongs to its session, an action of several calls does not: without this question before each further
 * call or write, what one user began would end in the account of the next. Ask it when the action begins.
 */
export function sessionGuard(): () => boolean {
  const begun = currentSession()
  return () => begun === currentSession()
}
