import { storage } from '../../platform/storage'
import { onSignOut } from '../../services/resets'

const SAFETY_TIPS_KEY = 'mevra.safetyTipsSeen'

/** Null: not read yet. The answer itself, so that one on its way when an account leaves stays with that account. */
let seen: Promise<boolean> | null = null

/** Each account on a phone sees the tips once, before its first join or its first activity. */
export function safetyTipsSeen(): Promise<boolean> {
  seen ??= storage.get(SAFETY_TIPS_KEY).then(
    stored => stored === '1',
    () => false,
  )
  return seen
}

export async function markSafetyTipsSeen(): Promise<void> {
  seen = Promise.resolve(true)
  await storage.set(SAFETY_TIPS_KEY, '1').catch(() => undefined)
}

export function resetSafetyTipsCache(): void {
  seen = null
}
onSignOut(resetSafetyTipsCache, 'safetyTips')
