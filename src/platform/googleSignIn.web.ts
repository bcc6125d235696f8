import type { GoogleSignIn } from './googleSignIn'
import { lacks, record, settingsOf } from './hook'

export function loadGoogleSignIn(clientId: string): GoogleSignIn | null {
  if (!clientId || lacks('googleSignIn')) return null
  return {
    needsNonce: true,
    async signIn(nonce) {
      record('googleSignIn', 'signIn', clientId, nonce)
      return settingsOf('googleSignIn').answer
    },
  }
}
