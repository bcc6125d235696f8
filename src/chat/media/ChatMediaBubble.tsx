import type { MessageMedia } from '../../services/records/chat'
import type { Id, Iso } from '../../services/records/common'

export interface ChatMediaBubbleProps {
  roomId: Id
  messageId: Id
  media: MessageMedia
  /** Shown in place of the server's picture. */
  localUri?: string
  /** When it was replaced. */
  version: Iso | null
  onError(text: string): void
  onLongPress(): void
}

/** A photo or a video inside a message. A press opens it. */
export function ChatMediaBubble(_: ChatMediaBubbleProps) {
  return null
}
