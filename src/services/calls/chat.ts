import { request } from '../client'
import { path } from '../path'
import type { ChatMessage, ChatMuteState, DirectChat, Retention } from '../records/chat'
import type { Id } from '../records/common'

export type DeleteScope = 'me' | 'everyone'
export type MuteDuration = '1h' | '8h' | 'forever' | 'off'

export const chatCalls = {
  deleteChat: (chatId: Id, scope: DeleteScope) =>
    request<null>(path`/api/v1/chats/${chatId}`, { method: 'DELETE', query: { scope } }),

  settings: (chatId: Id) =>
    request<{ can_change: boolean; message_retention: Retention }>(path`/api/v1/chats/${chatId}/settings`),

  updateSettings: (chatId: Id, retention: Retention) =>
    request<{ message_retention: Retention }>(path`/api/v1/chats/${chatId}/settings`, {
      method: 'PUT',
      body: { message_retention: retention },
      repeats: true,
    }),

  mute: (chatId: Id) => request<ChatMuteState>(path`/api/v1/chats/${chatId}/mute`),

  setMute: (chatId: Id, duration: MuteDuration) =>
    request<ChatMuteState>(path`/api/v1/chats/${chatId}/mute`, {
      method: 'PUT',
      body: { duration },
      repeats: true,
    }),

  hidden: () => request<{ rooms: { room_id: Id }[] }>('/api/v1/chats/hidden'),
}

export const chatsApi = {
  unread: () => request<{ room_ids: Id[] }>('/api/v1/chats/unread'),
}

export const dmApi = {
  list: () => request<{ chats: DirectChat[] }>('/api/v1/dms'),

  open: (friendId: Id) =>
    request<{ room_id: Id }>('/api/v1/dms', { method: 'POST', body: { friend_id: friendId }, repeats: true }),
}

/** Both give the fields of the message that changed. */
export const messageApi = {
  edit: (messageId: Id, text: string) =>
    request<Partial<ChatMessage>>(path`/api/v1/messages/${messageId}`, {
      method: 'PUT',
      body: { body: text },
      repeats: true,
    }),

  /** Null for `me`: the message itself stays as it was. */
  remove: (messageId: Id, scope: DeleteScope) =>
    request<Partial<ChatMessage> | null>(path`/api/v1/messages/${messageId}`, {
      method: 'DELETE',
      query: { scope },
      repeats: ['message_not_found'],
    }),
}
