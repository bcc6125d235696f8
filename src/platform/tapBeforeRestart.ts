import type { Tap } from './notifications'
import { storage } from './storage'

/** A tap that a restart has cut short: the system forgets it with the run that it has told. */
const STORAGE_KEY = 'mevra.tapBeforeRestart'

let last: { tap: Tap; at: number } | null = null
let isEnding = false

const keep = (tap: Tap) => storage.set(STORAGE_KEY, JSON.stringify(tap)).catch(() => undefined)
const forget = () => storage.remove(STORAGE_KEY).catch(() => undefined)

export function hearTap(tap: Tap): void {
  last = { tap, at: performance.now() }
  if (isEnding) void keep(tap)
}

/** This run is about to end: what came in the last `ms`, or is still to come, is for the next one. */
export async function keepTap(ms: number): Promise<void> {
  isEnding = true
  if (last && performance.now() - last.at < ms) await keep(last.tap)
}

/** This run goes on after all. */
export async function dropKeptTap(): Promise<void> {
  isEnding = false
  await forget()
}

export async function takeKeptTap(): Promise<Tap | null> {
  if (isEnding) return null
  const text = await storage.get(STORAGE_KEY).catch(() => null)
  if (!text) return null
  await forget()
  return JSON.parse(text)
}
