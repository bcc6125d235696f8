import type { ChatMedia } from './useChatMedia'

/** The windows in which photos and videos are taken, chosen and cut. */
export function MediaSheets(_: { media: ChatMedia }) {
  return null
}
