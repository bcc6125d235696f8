import { ask } from '../platform/alert'
import { currentSession } from '../services/tokens'
import { appLockState, whenUnlocked } from './appLock'

/**
 * Asks the signed-in user in a system dialog. That lies above the lock, where anybody can read and press it: the
 * question waits until the app is open, and comes again when it was answered over a locked one. Null, as for a
 * question that was tapped away, when the user has left meanwhile.
 */
export async function askOwner<Id extends string>(
  ...question: Parameters<typeof ask<Id>>
): Promise<Id | null> {
  const session = currentSession()
  for (;;) {
    await whenUnlocked()
    if (session !== currentSession()) return null
    const answer = await ask(...question)
    if (!appLockState().locked) return answer
  }
}
