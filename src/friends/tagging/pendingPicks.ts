import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'

const DAY_MS = 24 * 60 * 60 * 1000
const STORAGE_KEY = 'mevra.pendingPicks'

type Picks = Map<Id, { groupIds: Id[]; at: number }>

/** Groups chosen for people who have yet to accept: often they do when the app has long been closed. */
let picks: Promise<Picks> | null = null
onSignOut(() => {
  picks = Promise.resolve(new Map()) // those on the phone are about to go
})

const isPick = (entry: unknown) => Array.isArray(Object(entry)[1]?.groupIds)

async function read(): Promise<Picks> {
  const stored = parseJson(await storage.get(STORAGE_KEY).catch(() => null))
  return new Map(Array.isArray(stored) ? stored.filter(isPick) : [])
}

const held = () => {
  picks ??= read()
  return picks
}

const isFresh = (at: number, now: number) => now - at <= DAY_MS

async function change(now: number, step: (all: Picks) => void): Promise<void> {
  const own = held()
  const all = await own
  if (own !== picks) return // they belong to the account that has just left
  for (const [id, { at }] of all) if (!isFresh(at, now)) all.delete(id)
  step(all)
  await storage.set(STORAGE_KEY, JSON.stringify([...all])).catch(() => undefined) // they hold for this run
}

/** In place of what was chosen before; nothing chosen forgets it. */
export function rememberPicks(userId: Id, groupIds: readonly Id[], now = Date.now()): void {
  void change(now, all => {
    if (groupIds.length > 0) all.set(userId, { groupIds: [...new Set(groupIds)], at: now })
    else all.delete(userId)
  })
}

export const forgetOldPicks = (now = Date.now()) => change(now, () => undefined)

export async function picksFor(userId: Id, now = Date.now()): Promise<Id[]> {
  const pick = (await held()).get(userId)
  return pick && isFresh(pick.at, now) ? pick.groupIds : []
}

/** Also those for whom it was too long ago, until these are forgotten. */
export async function peoplePicked(): Promise<Id[]> {
  return [...(await held()).keys()]
}
