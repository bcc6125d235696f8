import { keepFarewell } from '../../account/storedSession'
import { type ServerOverride, saveLab, setLabNotice } from '../../services/serverOverride'
import { createStore } from '../../services/store'
import { actionFeedback } from '../../ui/feedback'

const switching = createStore(false)
export const useSwitchingServer = switching.use

/**
 * Signing out builds every screen anew, the one that began this too: so it runs apart from them. `signOut` is null
 * when the session may stay.
 */
export async function switchServer(
  override: ServerOverride,
  signOut: (() => Promise<void>) | null,
): Promise<void> {
  if (switching.get()) return
  switching.set(true)
  try {
    await signOut?.() // while its calls still reach the server that made the session
    keepFarewell(null) // the next start would say it to the other one, with a token that isn't its own
    await saveLab(override)
    actionFeedback()
    setLabNotice(signOut ? 'lab.savedSignedOut' : 'lab.saved')
  } finally {
    switching.set(false)
  }
}
