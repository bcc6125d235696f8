import type { Href } from 'expo-router'
import { activeChatRoom } from '../../chat/unread/onScreen'
import { announce } from '../../platform/accessibility'
import { loadNotifications } from '../../platform/notifications'
import { createBus } from '../../services/bus'
import { log } from '../../services/log'
import type { ChatNotice } from '../../services/records/socket'

/** News at the top of the screen, shown while the app is open. */
export interface AppBanner {
  id: string
  /** Empty for news that is not about a chat. */
  roomId: string
  title: string
  body: string
  /** Where a press leads; absent: to the chat. */
  href?: Href
  /** The path of a screen that tells the same by itself. */
  toldOn?: string
}

// The same news comes by socket and by push. Whichever is second stays quiet.

export const DEDUPE_MS = 30_000

/** However many people they are about, one banner of a kind is enough for a while. */
export const DEDUPE_KINDS: ReadonlySet<unknown> = new Set([
  'friend:request',
  'friend:accepted',
  'waitlist:seat_open',
  'join_request:new',
  'wish:matched',
])

export function isDedupeKind(type: unknown): type is string {
  return DEDUPE_KINDS.has(type)
}

export interface BannerDedupe {
  /** Yes once, then no for `DEDUPE_MS`, however often it is asked. */
  shouldShow(key: string): boolean
}

export function createBannerDedupe(clock: () => number = Date.now): BannerDedupe {
  const shownAt = new Map<string, number>()
  return {
    shouldShow(key) {
      const now = clock()
      for (const [old, at] of shownAt) {
        const isFuture = at > now // the clock was set back, which must not silence the news for as long
        if (isFuture || now - at > DEDUPE_MS) shownAt.delete(old)
      }
      if (shownAt.has(key)) return false
      shownAt.set(key, now)
      return true
    },
  }
}

export const bannerDedupe = createBannerDedupe()

const SEEN_MESSAGES_MAX = 200

/** The chat messages that were announced. */
export class ChatBannerLog {
  readonly seen = new Set<string>()

  decide(
    roomId: string,
    messageId: string | null | undefined,
    openRoomId: string | null,
  ): 'on_screen' | 'show' | 'duplicate' {
    if (roomId === openRoomId) return 'on_screen'
    if (!messageId) return 'show'
    if (this.seen.has(messageId)) return 'duplicate'
    this.seen.add(messageId)
    const [oldest] = this.seen
    if (this.seen.size > SEEN_MESSAGES_MAX) this.seen.delete(oldest!)
    return 'show'
  }
}

export const chatBannerLog = new ChatBannerLog()

const banners = createBus<[banner: AppBanner]>()

export const subscribeInAppBanners = banners.on

/** With nobody there to show it, it is lost. */
export function presentAppBanner(banner: Omit<AppBanner, 'roomId'>): void {
  banners.emit({ ...banner, roomId: '' })
}

export function presentChatBanner(notice: ChatNotice, fallbackTitle: string): void {
  const { room_id, message_id, sender_name, body, silent } = notice
  const title = sender_name || fallbackTitle
  const openRoomId = activeChatRoom()
  if (room_id === openRoomId) announce(`${title}: ${body}`) // muted or not, it has just appeared there
  if (silent || chatBannerLog.decide(room_id, message_id, openRoomId) !== 'show') return
  if (banners.hasListeners()) {
    banners.emit({ id: message_id ?? '', roomId: room_id, title, body })
    return
  }
  loadNotifications()
    ?.post({
      title,
      body,
      channel: 'social',
      data: { type: 'chat:message', room_id, message_id, local: true },
    })
    .catch((error: Error) => log('push').warn('in-app banner failed', { message: error.message }))
}
