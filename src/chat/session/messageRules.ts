import type { ChatMessage, ChatReceipt } from '../../services/records/chat'
import type { Id, Iso } from '../../services/records/common'

const EDIT_WINDOW_MS = 15 * 60_000
export const DELETE_FOR_EVERYONE_WINDOW_MS = 60 * 60_000

type Written = Pick<ChatMessage, 'sender_id' | 'deleted_at' | 'created_at'>

function isMineWithin(message: Written, userId: Id, now: number, windowMs: number): boolean {
  const isOwn = message.sender_id === userId && !message.deleted_at
  return isOwn && now - Date.parse(message.created_at) <= windowMs
}

/** A text may be changed, a photo or video replaced. */
export function canEditMessage(message: Written, userId: Id, now = Date.now()): boolean {
  return isMineWithin(message, userId, now, EDIT_WINDOW_MS)
}

export function canDeleteForEveryone(message: Written, userId: Id, now = Date.now()): boolean {
  return isMineWithin(message, userId, now, DELETE_FOR_EVERYONE_WINDOW_MS)
}

export type MessageStatus = 'sent' | 'delivered' | 'read'

/** How far all others are with a message of the user's. Who has no receipt is not waited for. */
export function messageStatus(created_at: Iso, userId: Id, receipts: readonly ChatReceipt[]): MessageStatus {
  const others = receipts.filter(({ user_id }) => user_id !== userId)
  if (others.length === 0) return 'sent'
  const at = Date.parse(created_at)
  const reaches = (time: Iso | null | undefined) => !!time && Date.parse(time) >= at
  if (others.every(({ read_at }) => reaches(read_at))) return 'read'
  const hasIt = ({ read_at, delivered_at }: ChatReceipt) => reaches(read_at) || reaches(delivered_at)
  return others.every(hasIt) ? 'delivered' : 'sent'
}

const ONE_EMOJI =
  /\p{RI}\p{RI}|\p{Extended_Pictographic}(?:\uFE0F|\p{Emoji_Modifier})?(?:\u200D\p{Extended_Pictographic}(?:\uFE0F|\p{Emoji_Modifier})?)*|[\d#*]\uFE0F?\u20E3/gu
const JUMBO_SIZES = [48, 40, 32]
const JUMBO_MAX_LENGTH = 40

/** The size of a text that is nothing but one to three emoji. */
export function jumboEmojiSize(body: string | null | undefined): number | null {
  const text = body?.trim() ?? ''
  if (!text || text.length > JUMBO_MAX_LENGTH || text.replace(ONE_EMOJI, '').trim()) return null
  return JUMBO_SIZES[(text.match(ONE_EMOJI)?.length ?? 0) - 1] ?? null
}
