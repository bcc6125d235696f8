import { inviteCodeFromUrl, savePendingInvite } from './pendingInvite'

/** The path to open for a link from outside. An invitation is kept for whoever is signed in by then. */
export function redirectSystemPath({ path }: { path: string }): string {
  try {
    const code = inviteCodeFromUrl(path)
    if (!code) return path
    savePendingInvite(code)
    return '/'
  } catch {
    return path // a link must never keep the app from opening
  }
}
