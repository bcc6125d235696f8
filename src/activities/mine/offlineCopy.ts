import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id, Iso } from '../../services/records/common'
import { APP_VERSION } from '../../services/requestHeaders'

/** The phone's whole storage has 6 MB. */
const MAX_LENGTH = 400_000
const MAX_AGE_MS = 3 * 24 * 60 * 60_000
/** A phone's clock may have been set back a little since. */
const MAX_AHEAD_MS = 60_000

export interface OfflineCopy {
  savedAt: number
  value: unknown
}

const keyOf = (userId: Id, name: string) => `mevra.offline:${userId}:${name}`

/** Null: it is too long to keep. */
export function packOffline(value: unknown, savedAt: number): string | null {
  const text = JSON.stringify({ savedAt, version: APP_VERSION, value })
  return text.length <= MAX_LENGTH ? text : null
}

/** Null: there is none, or none that is good any more. */
export function unpackOffline(text: string | null, now: number): OfflineCopy | null {
  const { savedAt, version, value } = Object(parseJson(text))
  // another version may have kept records that this one can't draw
  if (typeof savedAt !== 'number' || version !== APP_VERSION || value === undefined) return null
  return savedAt >= now - MAX_AGE_MS && savedAt <= now + MAX_AHEAD_MS ? { savedAt, value } : null
}

/** Keeps what the server has said, for a time without a connection. Never fails. */
export async function saveOffline(
  userId: Id,
  name: string,
  value: unknown,
  savedAt = Date.now(),
): Promise<void> {
  const key = keyOf(userId, name)
  const text = packOffline(value, savedAt)
  // without a new copy the older one would tell what is no longer so
  await (text ? storage.set(key, text) : storage.remove(key)).catch(() => undefined)
}

export async function loadOffline(userId: Id, name: string): Promise<OfflineCopy | null> {
  const text = await storage.get(keyOf(userId, name)).catch(() => null)
  return unpackOffline(text, Date.now())
}

/** Without those that have ended since the copy was made. */
export function stillCurrent<Item extends { expires_at: Iso }>(items: readonly Item[], now: number): Item[] {
  return items.filter(({ expires_at }) => !(Date.parse(expires_at) <= now))
}
