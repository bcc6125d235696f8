import { writeLog } from './log'
import { hasNative, loadNative } from './native'

export type GoogleResult =
  | { type: 'success'; idToken: string | null }
  | { type: 'cancelled' }
  | { type: 'no_account' }
  | { type: 'failed'; code: string; message: string }
export interface GoogleSignIn {
  /** The server then has to give a nonce for each attempt. */
  needsNonce: boolean
  signIn(nonce: string | null): Promise<GoogleResult>
}

interface OwnModule {
  signIn(
    clientId: string,
    hostedDomain: string | null,
    nonce: string | null,
  ): Promise<{ type: string; idToken?: string | null; code?: string; message?: string }>
}

/** Null without a client id, or when neither our own module nor the library is in this build. */
export function loadGoogleSignIn(clientId: string): GoogleSignIn | null {
  if (!clientId) return null
  const own = loadNative<OwnModule>('MevraGoogleSignIn')
  if (own) return { needsNonce: true, signIn: nonce => signInByModule(own, clientId, nonce) }
  if (!hasNative('RNGoogleSignin')) return null
  try {
    const library =
      require('@react-native-google-signin/google-signin') as typeof import('@react-native-google-signin/google-signin')
    library.GoogleSignin.configure({ webClientId: clientId })
    return { needsNonce: false, signIn: () => signInByLibrary(library) }
  } catch (error) {
    writeLog('warn', `[auth] google sign-in could not be configured: ${(error as Error).message}`)
    return null
  }
}

async function signInByModule(own: OwnModule, clientId: string, nonce: string | null): Promise<GoogleResult> {
  try {
    const { type, idToken, code, message } = await own.signIn(clientId, null, nonce)
    if (type === 'success') return { type, idToken: idToken ?? null }
    if (type === 'cancelled' || type === 'no_account') return { type }
    return { type: 'failed', code: code ?? type, message: message ?? type }
  } catch (error) {
    return failure(error)
  }
}

async function signInByLibrary({
  GoogleSignin,
  statusCodes,
}: typeof import('@react-native-google-signin/google-signin')): Promise<GoogleResult> {
  try {
    await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true })
    // the library keeps the last account and would take it again without asking
    await GoogleSignin.signOut().catch(() => undefined)
    const reply = await GoogleSignin.signIn()
    return reply.type === 'success' ? { type: 'success', idToken: reply.data.idToken } : { type: 'cancelled' }
  } catch (error) {
    const result = failure(error)
    // a second press while the first attempt's window is still open
    return result.code === statusCodes.IN_PROGRESS ? { type: 'cancelled' } : result
  }
}

function failure(error: unknown) {
  const { code, message } = error as { code?: unknown; message?: string }
  return { type: 'failed' as const, code: code ? String(code) : 'unknown', message: message ?? String(error) }
}
