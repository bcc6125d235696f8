import { type AlertButton, ask } from '../platform/alert'
import { currentSession } from '../services/tokens'
import { appLockState, whenUnlocked } from './appLock'

/**
 * Asks the signed-in user in a system dialog. That lies above the lock, where anybody can read and press it: the
 * question waits until the app is open, and comes again when it was answered over a locked one. Null, as for a
 * question that was tapped away, when the user has left meanwhile, or when it is no longer `isOpen` at its turn.
 */
export async function askOwner<Id extends string>(
  title: string,
  message: string,
  buttons: AlertButton<Id>[],
  dismissable: boolean,
  isOpen: () => boolean = () => true,
): Promise<Id | null> {
  const session = currentSession()
  const isStillHere = async () => {
    await whenUnlocked()
    return session === currentSession() && isOpen()
  }
  for (;;) {
    if (!(await isStillHere())) return null
    const answer = await ask(title, message, buttons, dismissable, isStillHere)
    if (!appLockState().locked) return answer
  }
}
