import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'

/** What this phone has shown already, whoever was signed in: ids, the latest last. */
export type SeenList = 'mevra.broadcastsSeen' | 'mevra.holidaySeen'

export const SEEN_MAX = 100
const ID_MAX = 80

export function parseSeen(text: string | null): string[] {
  const list = parseJson(text)
  if (!Array.isArray(list)) return []
  return list.filter(id => typeof id === 'string' && id.length >= 1 && id.length <= ID_MAX).slice(-SEEN_MAX)
}

export function withSeen(seen: readonly string[], id: string): string[] {
  return [...seen.filter(other => other !== id), id].slice(-SEEN_MAX)
}

/** Changes of a list run one after the other, or two at a time would keep only one of the ids. */
const changes = new Map<SeenList, Promise<void>>()

const read = async (key: SeenList) => parseSeen(await storage.get(key).catch(() => null))

export async function loadSeen(key: SeenList): Promise<string[]> {
  await changes.get(key)
  return read(key)
}

export function markSeen(key: SeenList, id: string): Promise<void> {
  const change = loadSeen(key)
    .then(seen => storage.set(key, JSON.stringify(withSeen(seen, id))))
    .catch(() => undefined) // then it shows once more
  changes.set(key, change)
  return change
}
