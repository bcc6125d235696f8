import { deleteSecureItem, getSecureItem, setSecureItem } from '../platform/secureStorage'
import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'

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

/** Never fails: what can't be read is none. */
async function readSession(key: string): Promise<Session | null> {
  const stored = Object(parseJson(await getSecureItem(key).catch(() => null)))
  const { userId, email, token, expiresAt, refreshToken } = stored
  if (!userId || !token || typeof expiresAt !== 'number') return null
  return { userId, email: email ?? '', token, expiresAt, refreshToken: refreshToken || null }
}

/** One write after the other: a save that began before a deletion must not end after it. */
let writing: Promise<unknown> = Promise.resolve()

/** Null deletes it. What can't be deleted is overwritten, or the next start would find it. */
export function keepSecurely(key: string, value: object | null): Promise<void> {
  const write = () => setSecureItem(key, JSON.stringify(value))
  const written = writing.then(value ? write : () => deleteSecureItem(key).catch(write))
  writing = written.catch(() => undefined)
  return written
}

/** Never fails: what can't be read starts the app signed out. */
export async function loadSession(): Promise<Session | null> {
  storage.remove(PLAIN_KEY).catch(() => undefined)
  const session = await readSession(SESSION_KEY)
  if (!session || session.refreshToken || session.expiresAt > Date.now()) return session
  await clearSession().catch(() => undefined) // run out, and nothing to renew it with
  return null
}

export const saveSession = (session: Session) => keepSecurely(SESSION_KEY, session)
export const clearSession = () => keepSecurely(SESSION_KEY, null)

/** Of whoever has signed out, until the server has heard it: it would go on to send their pushes to this phone. */
export function keepFarewell(left: Session | null): void {
  keepSecurely(FAREWELL_KEY, left).catch(() => undefined) // it is said in this run all the same
}

/** Of an earlier run of the app, which ended too soon. */
export const keptFarewell = () => readSession(FAREWELL_KEY)
