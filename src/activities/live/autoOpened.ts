import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id } from '../../services/records/common'

/** When the map of an activity opened by itself. It does so once, also after a restart. */
export type AutoOpened = Readonly<Record<Id, number>>

const KEPT_MS = 48 * 60 * 60_000
const MOST = 50

const keyOf = (userId: Id) => `mevra.liveAutoOpened:${userId}`

function pruned(opened: Record<Id, unknown>, now: number): AutoOpened {
  const recent = Object.entries(opened).filter(
    (entry): entry is [Id, number] =>
      typeof entry[1] === 'number' && entry[1] <= now && now - entry[1] < KEPT_MS,
  )
  return Object.fromEntries(recent.sort(([, a], [, b]) => b - a).slice(0, MOST))
}

export function parseAutoOpened(text: string | null, now: number): AutoOpened {
  const stored = parseJson(text)
  return Array.isArray(stored) ? {} : pruned(Object(stored), now)
}

export async function loadAutoOpened(userId: Id): Promise<AutoOpened> {
  return parseAutoOpened(await storage.get(keyOf(userId)).catch(() => null), Date.now())
}

export function withAutoOpened(userId: Id, opened: AutoOpened, activityId: Id): AutoOpened {
  const now = Date.now()
  const next = pruned({ ...opened, [activityId]: now }, now)
  storage.set(keyOf(userId), JSON.stringify(next)).catch(() => undefined) // it still holds for this run
  return next
}
