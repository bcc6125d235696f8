import type { ChatRow } from '../room/rows'

/** What one can do with photos and videos on the chat screen. */
export interface ChatMedia {
  /** Opens the camera and the gallery, for a new message. */
  attach(): void
  /** The same, for another file in place of this message's. */
  startReplace(row: ChatRow): void
  /** To another app, or to the phone's own photos. */
  share(row: ChatRow, mode: 'share' | 'save'): void
}

export function useChatMedia(): ChatMedia {
  return { attach: () => undefined, startReplace: () => undefined, share: () => undefined }
}
