import { storage } from '../../platform/storage'
import { createBus } from '../../services/bus'
import { parseJson } from '../../services/parseJson'
import type { Id, Iso } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'

/** A text that the server has not confirmed, kept on the phone in case the app ends. */
export interface OutboxEntry {
  /** The client id of every attempt. */
  id: string
  body: string
  /** The latest attempt that the user has seen. */
  created_at: Iso
  /** See `Unsent`. */
  after?: Iso | null
  /** Why it won't go out any more by itself. Its chat says so when it is opened. */
  error?: string
}

/** What could not be sent within the hour would surprise both sides. */
const DUE_MS = 3_600_000
/** For so long the user may still want to send it themselves. */
const KEPT_MS = 24 * DUE_MS

const RETRIED = new Set([
  'network_error',
  'timeout',
  'rate_limited',
  'in_progress',
  'unknown_error',
  'service_busy',
])

/** Whether the same text may get through later; no code counts as a passing failure. */
export function keepForRetry(code: string | undefined): boolean {
  return !code || RETRIED.has(code)
}

const ageOf = ({ created_at }: OutboxEntry, now: number) => now - Date.parse(created_at)

/** Whether it may still go out by itself. */
export function isDue(entry: OutboxEntry, now = Date.now()): boolean {
  return !entry.error && ageOf(entry, now) < DUE_MS
}

/** Whether it is worth keeping once its user has seen that it wasn't sent. */
export function isWanted(entry: OutboxEntry, now = Date.now()): boolean {
  return keepForRetry(entry.error) && ageOf(entry, now) < KEPT_MS
}

function isEntry(value: unknown): value is OutboxEntry {
  const { id, body, created_at, error = '' } = Object(value)
  const areTexts = [id, body, created_at, error].every(field => typeof field === 'string')
  return areTexts && !Number.isNaN(Date.parse(created_at))
}

/** In the order in which they were written, whatever the storage held. */
export function entriesIn(stored: unknown): OutboxEntry[] {
  return Array.isArray(stored) ? stored.filter(isEntry) : []
}

/** Each change reads, changes and writes: two at once would lose one of them. */
const changes = new Map<string, Promise<unknown>>()
/** How many are sending what is kept under a key. */
const holds = new Map<string, number>()
const released = createBus<[]>()
/** What a full storage has refused lasts as long as the app. */
const unstored = new Map<string, OutboxEntry[]>()
onSignOut(() => unstored.clear())

const prefixOf = (userId: Id) => `mevra.chatOutbox:${userId}:`

/** Those in which something is kept. */
export async function roomsWithTexts(userId: Id): Promise<Id[]> {
  const prefix = prefixOf(userId)
  const stored = await storage.keys().catch(() => [])
  const keys = [...new Set([...stored, ...unstored.keys()])]
  return keys.filter(key => key.startsWith(prefix)).map(key => key.slice(prefix.length))
}

/** Calls back when nobody sends the texts of some chat any more. */
export const onReleased = released.on

export function createOutbox(userId: Id, roomId: Id) {
  const key = prefixOf(userId) + roomId
  const isMine = sessionGuard()

  const read = async () =>
    unstored.get(key) ?? entriesIn(parseJson((await storage.get(key).catch(() => null)) ?? ''))

  function change(edit: (entries: OutboxEntry[]) => OutboxEntry[]): Promise<void> {
    const changed = (changes.get(key) ?? Promise.resolve()).then(async () => {
      const entries = edit(await read())
      if (!isMine()) return // the phone has forgotten this account
      unstored.set(key, entries)
      if (entries.length > 0) await storage.set(key, JSON.stringify(entries))
      else await storage.remove(key)
      unstored.delete(key)
    })
    const settled = changed.catch(() => undefined) // a full storage keeps no text from being sent
    changes.set(key, settled)
    return settled
  }

  return {
    async read(): Promise<OutboxEntry[]> {
      await changes.get(key)
      return read()
    },
    /** Another attempt leaves it at its place: the texts go out in this order. */
    keep: (entry: OutboxEntry) =>
      change(entries => {
        const isKept = entries.some(({ id }) => id === entry.id)
        return isKept ? entries.map(one => (one.id === entry.id ? entry : one)) : [...entries, entry]
      }),
    drop: (id: string) => change(entries => entries.filter(entry => entry.id !== id)),
    empty: () => change(() => []),

    /** For as long as somebody sends these texts, nobody else has to. */
    hold(): () => void {
      holds.set(key, (holds.get(key) ?? 0) + 1)
      return () => {
        holds.set(key, holds.get(key)! - 1)
        if (!holds.get(key)) released.emit()
      }
    },
    isHeld: () => !!holds.get(key),
  }
}
