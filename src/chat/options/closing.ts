import type { ChatRoom } from '../../services/records/chat'

const MINUTE_MS = 60_000
/** How long the chat of an activity outlives it. */
const GRACE_MS = 12 * 3_600_000

/** Whole minutes until the room closes; null while its activity isn't over, and once the time has come. */
export function chatClosingIn({ expires_at, kind }: Pick<ChatRoom, 'expires_at' | 'kind'>, now: number) {
  if (kind === 'direct' || !expires_at) return null
  const left = Date.parse(expires_at) - now
  return left > 0 && left <= GRACE_MS ? Math.ceil(left / MINUTE_MS) : null
}
