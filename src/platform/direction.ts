import { reloadAppAsync } from 'expo'
import { I18nManager, Linking } from 'react-native'
import { wasSeen } from './appearance'
import { storage } from './storage'
import { dropKeptTap, keepTap } from './tapBeforeRestart'

/** The link that was open when the app restarted by itself. */
const FOLLOWED_KEY = 'mevra.followedLink'
/** More than a restart takes. */
const RESTART_MS = 5000
/** A link or a tap that came as shortly before a restart has brought the app to the front: the next run opens it. */
const JUST_NOW_MS = 2000

let linkAt = Number.NEGATIVE_INFINITY
Linking.addEventListener('url', () => {
  linkAt = performance.now()
})

/** Of the layout that is running, whatever has been set for the next start. */
export function isRightToLeft(): boolean {
  return I18nManager.isRTL
}

export function setNextDirection(rightToLeft: boolean): void {
  I18nManager.allowRTL(rightToLeft) // alone, it would follow the phone's language
  I18nManager.forceRTL(rightToLeft)
}

/** Resolves only when no restart came: until then this run is still there, and nothing more of it should be seen. */
export async function restart(reason: string): Promise<void> {
  // nor has one been followed that has just started the app for the first time
  const isLinkNew = !wasSeen() || performance.now() - linkAt < JUST_NOW_MS
  if (!isLinkNew) await rememberLink().catch(() => undefined)
  await keepTap(JUST_NOW_MS)
  await reloadAppAsync(reason) // answers before it begins
  await new Promise(resolve => setTimeout(resolve, RESTART_MS))
  await storage.remove(FOLLOWED_KEY).catch(() => undefined)
  await dropKeptTap()
}

async function rememberLink(): Promise<void> {
  const link = await Linking.getInitialURL()
  if (link) await storage.set(FOLLOWED_KEY, link)
}

/**
 * Whether the link that this start brings was followed before a restart: the window keeps it, and hands it to every
 * run of the script. Answers yes once.
 */
export async function wasFollowed(link: string): Promise<boolean> {
  const followed = await storage.get(FOLLOWED_KEY)
  if (followed) await storage.remove(FOLLOWED_KEY)
  return followed === link
}
