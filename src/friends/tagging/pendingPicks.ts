import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'

const DAY_MS = 24 * 60 * 60 * 1000

/** Groups chosen for people who have yet to accept. */
const picks = new Map<Id, { groupIds: Id[]; at: number }>()
onSignOut(() => picks.clear())

const isFresh = (at: number, now: number) => now - at <= DAY_MS

/** In place of what was chosen before; nothing chosen forgets it. */
export function rememberPicks(userId: Id, groupIds: readonly Id[], now = Date.now()): void {
  for (const [id, { at }] of picks) if (!isFresh(at, now)) picks.delete(id)
  if (groupIds.length > 0) picks.set(userId, { groupIds: [...new Set(groupIds)], at: now })
  else picks.delete(userId)
}

export function takePicks(userId: Id, now = Date.now()): Id[] {
  const held = picks.get(userId)
  picks.delete(userId)
  return held && isFresh(held.at, now) ? held.groupIds : []
}
