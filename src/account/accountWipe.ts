import { loadNotifications } from '../platform/notifications'
import { clearImages } from '../platform/remote'
import { deleteSecureItem } from '../platform/secureStorage'
import { storage } from '../platform/storage'
import { forgetAwaitedCodes } from './awaitedCode'
import { clearSession } from './storedSession'

/** Secure items of earlier versions. */
const RETIRED = ['mevra.safety.contact', 'mevra.safety.fakeCaller']

/** What belongs to the phone and not to the account. */
export const KEEP_KEYS: ReadonlySet<string> = new Set([
  'mevra.installId',
  'mevra.wellbeingShownAt',
  'mevra.meetBle',
  'mevra.language',
  'mevra.languageAsked',
  'mevra.device.consent',
  'mevra.theme',
  'mevra.a11y',
  'mevra.lab.server',
  'mevra.permissionPrimer',
  'mevra.broadcastsSeen',
  'mevra.holidaySeen',
])

export function accountStorageKeys(keys: readonly string[]): string[] {
  return keys.filter(key => key.startsWith('mevra.') && !KEEP_KEYS.has(key))
}

export async function purgeRetiredLocalData(): Promise<void> {
  await Promise.allSettled(RETIRED.map(deleteSecureItem))
}

/** Everything that the account leaves on the phone. Never fails: what can't be deleted stops nothing else. */
export async function wipeLocalAccountData(): Promise<void> {
  forgetAwaitedCodes()
  await Promise.allSettled([clearSession(), purgeRetiredLocalData()])
  try {
    const keys = accountStorageKeys(await storage.keys())
    if (keys.length > 0) await storage.removeMany(keys)
  } catch {} // the rest still goes
  await Promise.allSettled([loadNotifications()?.clearAll(), clearImages()])
}
