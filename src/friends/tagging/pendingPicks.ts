import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'

const DAY_MS = 24 * 60 * 60 * 1000
/** They often accept when the app has long been closed. */
const STORAGE_KEY = 'mevra.pendingPicks'

/** Groups chosen for people who have yet to accept. */
const picks = new Map<Id, { groupIds: Id[]; at: number }>()
onSignOut(() => picks.clear())

const isFresh = (at: number, now: number) => now - at <= DAY_MS
const save = () => void storage.set(STORAGE_KEY, JSON.stringify([...picks])).catch(() => undefined)

/** In place of what was chosen before; nothing chosen forgets it. */
export function rememberPicks(userId: Id, groupIds: readonly Id[], now = Date.now()): void {
  for (const [id, { at }] of picks) if (!isFresh(at, now)) picks.delete(id)
  if (groupIds.length > 0) picks.set(userId, { groupIds: [...new Set(groupIds)], at: now })
  else picks.delete(userId)
  save()
}

export function takePicks(userId: Id, now = Date.now()): Id[] {
  const held = picks.get(userId)
  if (picks.delete(userId)) save()
  return held && isFresh(held.at, now) ? held.groupIds : []
}

/** For whom groups were chosen, also before the app was closed. */
export async function peoplePicked(): Promise<Id[]> {
  const stored = parseJson((await storage.get(STORAGE_KEY).catch(() => null)) ?? '')
  for (const [id, held] of Array.isArray(stored) ? stored : []) if (!picks.has(id)) picks.set(id, held)
  return [...picks.keys()]
}
