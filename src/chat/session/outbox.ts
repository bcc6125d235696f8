import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id, Iso } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'

/** A text that the server has not confirmed, kept on the phone in case the app ends. */
export interface OutboxEntry {
  /** The client id of every attempt. */
  id: string
  body: string
  /** The latest attempt. */
  created_at: Iso
  /** See `Unsent`. */
  after?: Iso | null
}

export const OUTBOX_MAX_PER_ROOM = 20
/** What could not be sent within the hour would surprise both sides. */
export const OUTBOX_TTL_MS = 3_600_000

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

function isEntry(value: unknown): value is OutboxEntry {
  const { id, body, created_at } = Object(value)
  return [id, body, created_at].every(field => typeof field === 'string')
}

/** Oldest first, whatever the storage held. */
export function fresh(entries: unknown, now: number): OutboxEntry[] {
  if (!Array.isArray(entries)) return []
  return entries
    .filter(isEntry)
    .filter(({ created_at }) => now - Date.parse(created_at) < OUTBOX_TTL_MS)
    .sort((a, b) => (a.created_at < b.created_at ? -1 : 1))
}

/** Each change reads, changes and writes: two at once would lose one of them. */
const changes = new Map<string, Promise<unknown>>()

export function createOutbox(userId: Id, roomId: Id) {
  const key = `mevra.chatOutbox:${userId}:${roomId}`
  const isMine = sessionGuard()

  const read = async () => fresh(parseJson((await storage.get(key).catch(() => null)) ?? ''), Date.now())

  function change(edit: (entries: OutboxEntry[]) => OutboxEntry[]): Promise<void> {
    const changed = (changes.get(key) ?? Promise.resolve()).then(async () => {
      const entries = edit(await read())
      if (!isMine()) return // the phone has forgotten this account
      if (entries.length > 0) await storage.set(key, JSON.stringify(entries))
      else await storage.remove(key)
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
    keep: (entry: OutboxEntry) =>
      change(entries =>
        fresh([...entries.filter(({ id }) => id !== entry.id), entry], Date.now()).slice(
          -OUTBOX_MAX_PER_ROOM,
        ),
      ),
    drop: (id: string) => change(entries => entries.filter(entry => entry.id !== id)),
    empty: () => change(() => []),
  }
}
