import { deleteSecureItem, getSecureItem, setSecureItem } from '../platform/secureStorage'
import { storage } from '../platform/storage'

const SESSION_KEY = 'mevra.auth.session'
const FAREWELL_KEY = 'mevra.auth.farewell'
const PLAIN_KEY = 'mevra.session' // older versions kept it here, unencrypted

export interface Session {
  userId: string
  /** '' when the account has told none. */
  email: string
  token: string
  /** Of the access token, epoch milliseconds. */
  expiresAt: number
  refreshToken: string | null
}

function parseSession(text: string | null): Session | null {
  const { userId, email, token, expiresAt, refreshToken } = Object(JSON.parse(text ?? 'null'))
  if (!userId || !token || typeof expiresAt !== 'number') return null
  return { userId, email: email ?? '', token, expiresAt, refreshToken: refreshToken || null }
}

/** One write after the other: a save that began before a deletion must not end after it. */
let writing: Promise<unknown> = Promise.resolve()

export function inTurn(write: () => Promise<void>): Promise<void> {
  const written = writing.then(write)
  writing = written.catch(() => undefined)
  return written
}

/** Never fails: what can't be read starts the app signed out. */
export async function loadSession(): Promise<Session | null> {
  storage.remove(PLAIN_KEY).catch(() => undefined)
  try {
    const session = parseSession(await getSecureItem(SESSION_KEY))
    if (!session || session.refreshToken || session.expiresAt > Date.now()) return session
    await clearSession() // run out, and nothing to renew it with
  } catch {} // signed out
  return null
}

/** What can't be deleted is overwritten, or the next start would find it. */
export function eraseSecureItem(key: string): Promise<void> {
  return inTurn(() => deleteSecureItem(key).catch(() => setSecureItem(key, 'null')))
}

export function saveSession(session: Session): Promise<void> {
  return inTurn(() => setSecureItem(SESSION_KEY, JSON.stringify(session)))
}

export const clearSession = () => eraseSecureItem(SESSION_KEY)

/** Of whoever has signed out, until the server has heard it: it would go on to send their pushes to this phone. */
export function keepFarewell(left: Session | null): void {
  const kept = left
    ? inTurn(() => setSecureItem(FAREWELL_KEY, JSON.stringify(left)))
    : eraseSecureItem(FAREWELL_KEY)
  kept.catch(() => undefined) // it is said in this run all the same
}

/** Of an earlier run of the app, which ended too soon. */
export async function keptFarewell(): Promise<Session | null> {
  try {
    return parseSession(await getSecureItem(FAREWELL_KEY))
  } catch {
    return null
  }
}
