import type { ChatMessage, Retention } from '../../services/records/chat'
import type { Iso } from '../../services/records/common'

type Expiring = Pick<ChatMessage, 'expires_at'>

export const DEFAULT_RETENTION: Retention = 'unlimited'

export function isDisappearing(retention: Retention | null | undefined): boolean {
  return !!retention && retention !== 'unlimited'
}

/** A time that can't be read never comes. */
export function isExpired({ expires_at }: Expiring, now: number): boolean {
  return !!expires_at && Date.parse(expires_at) <= now
}

/** Null: none of them expires any more. */
export function nextExpiryIn(messages: readonly Expiring[], now: number): number | null {
  const waits = messages.map(({ expires_at }) => Date.parse(expires_at ?? '') - now).filter(ms => ms > 0)
  return waits.length > 0 ? Math.min(...waits) : null
}

let aheadMs = 0

/**
 * The server's time, as far as messages have told it. Phones are minutes off now and then, and one that is fast would
 * never show a message that disappears after a minute.
 */
export const serverClock = {
  now: () => Date.now() + aheadMs,
  iso: (): Iso => new Date(serverClock.now()).toISOString(),

  /** A message was written this moment. */
  heard({ created_at }: Pick<ChatMessage, 'created_at'>): void {
    const at = Date.parse(created_at)
    if (!Number.isNaN(at)) aheadMs = at - Date.now()
  },

  /** The server gives out nothing that has expired, and nothing from the future. */
  check(page: readonly ChatMessage[]): void {
    const newest = page.at(-1)
    const now = serverClock.now()
    if (newest && (Date.parse(newest.created_at) > now || page.some(one => isExpired(one, now)))) {
      serverClock.heard(newest)
    }
  },
}
