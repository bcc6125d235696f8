import type { ActivityType, Id, Iso, Person } from './common'

export type Retention = '1_min' | '5_min' | '1_hour' | '12_hours' | '24_hours' | '1_week' | 'unlimited'
export type ChatSystemEvent = 'joined' | 'left' | 'removed' | 'host_changed' | 'screenshot'
export type MessageReaction = { emoji: string; count: number; user_ids: Id[] }
export type MessageMedia = {
  kind: 'image' | 'video'
  width: number
  height: number
  duration_ms?: number | null // absent for a photo
}
export type MessageVoice = { duration_ms: number }
export type ChatMessage = {
  id: Id
  room_id: Id
  sender_id: Id | 'system' // 'system': a plain line, its body is shown as it stands
  body?: string | null // photo '📷', video '🎬', voice '🎤'; a system line: the member's name
  created_at: Iso // the order of a room
  edited_at?: Iso | null // also set when a photo or video was replaced
  deleted_at?: Iso | null // deleted for everyone; the row stays as a tombstone
  expires_at?: Iso | null // from the room's retention
  // the line of a system_event; sender_id is the member's, since 'system' would show the bare name
  kind?: 'system'
  system_event?: ChatSystemEvent
  reactions?: MessageReaction[] // most used first; one per user
  media?: MessageMedia
  voice?: MessageVoice
}
export type ChatMember = Person & { role: 'owner' | 'member' }
export type ChatRoom = {
  members: ChatMember[] // the host first, the user included
  max_participants: number // above 2: a group chat
  kind?: 'direct' // absent: an activity's chat
  expires_at?: Iso // an activity's chat closes then: its end + 12 h
  message_retention: Retention
  activity_type?: ActivityType
}
export type ChatReceipt = { user_id: Id; read_at?: Iso | null; delivered_at?: Iso | null }
export type ChatMuteState = { muted: boolean; until?: Iso | null } // muted and absent: until unmuted
export type DirectChat = {
  room_id: Id
  friend: Person
  last_message?: { body?: string | null; sender_id: Id; created_at: Iso } | null
}
