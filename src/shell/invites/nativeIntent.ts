import { wasFollowed } from '../../platform/direction'
import { inviteCodeFromUrl } from './inviteLinks'
import { savePendingInvite } from './pendingInvite'

/** `mevra:///`, which only opens the app. */
const NO_PATH = /^\w+:\/*$/

/**
 * The path to open for a link from outside; null: none. An invitation is kept for whoever is signed in by then, and
 * opens above the present screen: going to the start first would lose what the user is typing.
 */
export async function redirectSystemPath({
  path,
  initial,
}: {
  path: string
  initial: boolean
}): Promise<string | null> {
  try {
    if (initial && !NO_PATH.test(path) && (await wasFollowed(path))) return '/'
    const code = inviteCodeFromUrl(path)
    if (!code) return path
    const isTaken = savePendingInvite(code)
    return isTaken && !initial ? null : '/'
  } catch {
    return path // a link must never keep the app from opening
  }
}
