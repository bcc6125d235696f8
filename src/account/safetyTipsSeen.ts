import { storage } from '../platform/storage'
import { onSignOut } from '../services/resets'

const SAFETY_TIPS_KEY = 'mevra.safetyTipsSeen'

let seen: boolean | null = null // not read yet

/** Each account on a phone sees the tips once, before its first join or its first activity. */
export async function safetyTipsSeen(): Promise<boolean> {
  if (seen !== null) return seen
  const stored = await storage.get(SAFETY_TIPS_KEY).catch(() => null)
  seen ??= stored === '1' // marked while the answer was on its way
  return seen
}

export async function markSafetyTipsSeen(): Promise<void> {
  seen = true
  await storage.set(SAFETY_TIPS_KEY, '1').catch(() => undefined)
}

export function resetSafetyTipsCache(): void {
  seen = null
}
onSignOut(resetSafetyTipsCache, 'safetyTips')
