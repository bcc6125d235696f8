import { isWithin } from './isWithin'

/** Identical reads that run at the same time share one request; each caller gets its own copy. */
export class InflightGets {
  private readonly pending = new Map<string, { call: Promise<unknown>; callers: number }>()

  get size(): number {
    return this.pending.size
  }

  async run<T>(key: string, start: () => Promise<T>): Promise<T> {
    const entry = this.pending.get(key) ?? this.begin(key, start)
    entry.callers += 1
    const reply = (await entry.call) as T
    // a long list takes milliseconds to copy, and most calls have one caller
    return entry.callers > 1 ? JSON.parse(JSON.stringify(reply)) : reply
  }

  private begin(key: string, start: () => Promise<unknown>) {
    const call = start().finally(() => {
      if (this.pending.get(key) === entry) this.pending.delete(key)
    })
    const entry = { call, callers: 0 }
    this.pending.set(key, entry)
    return entry
  }

  /** Those who wait get their answer, but nobody joins them any more. */
  forget(): void {
    this.pending.clear()
  }
}

export class RecentGets {
  /** As texts, which nobody can change. */
  private readonly entries = new Map<string, { at: number; text: string }>()
  private readonly lifeMs: number
  private readonly maxEntries: number

  constructor(lifeMs: number, maxEntries = 200) {
    this.lifeMs = lifeMs
    this.maxEntries = maxEntries
  }

  get size(): number {
    return this.entries.size
  }

  /** Undefined when there is none; null is a reply. */
  get(key: string, now: number): unknown {
    const entry = this.entries.get(key)
    if (!entry) return undefined
    if (isWithin(this.lifeMs, entry.at, now)) return JSON.parse(entry.text)
    this.entries.delete(key)
    return undefined
  }

  set(key: string, value: unknown, at: number): void {
    this.entries.delete(key)
    this.entries.set(key, { at, text: JSON.stringify(value) })
    for (const oldest of this.entries.keys()) {
      if (this.entries.size <= this.maxEntries) break
      this.entries.delete(oldest)
    }
  }

  clear(): void {
    this.entries.clear()
  }
}

/** For so long a reply is good, unless something changes. */
export const RECENT_GET_TTL_MS = 10_000

const inflightGets = new InflightGets()
const recentGets = new RecentGets(RECENT_GET_TTL_MS)
/** Raised whenever the server's data may have changed: what was asked for before is out of date. */
let generation = 0

/** The next read of anything goes to the server. */
export function invalidateRecentGets(): void {
  generation += 1
  recentGets.clear()
  inflightGets.forget()
}

/** What was read just now, or is being read, is not asked for again. */
export function readOnce<T>(key: string, ask: () => Promise<T>): Promise<T> {
  const recent = recentGets.get(key, Date.now())
  if (recent !== undefined) return Promise.resolve(recent as T)
  return inflightGets.run(key, async () => {
    const asked = generation
    const reply = await ask()
    if (asked === generation) recentGets.set(key, reply, Date.now())
    return reply
  })
}
