import { inviteCodeFromUrl, savePendingInvite } from './pendingInvite'

/**
 * The path to open for a link from outside; null: none. An invitation is kept for whoever is signed in by then, and
 * opens above the present screen: going to the start first would lose what the user is typing.
 */
export function redirectSystemPath({ path, initial }: { path: string; initial: boolean }): string | null {
  try {
    const code = inviteCodeFromUrl(path)
    if (!code) return path
    const isTaken = savePendingInvite(code)
    return isTaken && !initial ? null : '/'
  } catch {
    return path // a link must never keep the app from opening
  }
}
