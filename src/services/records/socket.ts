import type { NotificationData } from './app'
import type { ChatMessage, ChatReceipt, ChatRoom } from './chat'
import type { ActivityType, FriendshipState, Id, Iso, Person, Point } from './common'
import type { BleSighting } from './friends'
import type { HostOffer, JoinRequest } from './joining'

type InRoom = { room_id: Id }
type OfActivity = { intent_id: Id }
type Somebody = Pick<Person, 'id' | 'display_name'>

export type MeetupLocation = { user_id: Id; lat: number; lng: number; approximate?: boolean }
// total: host included
export type MeetState = { met_count: number; total: number; complete: boolean; met: Record<Id, boolean> }
/** A meetup that is over before its time: cancelled, or left by the user. */
export type MeetupEnded = InRoom &
  OfActivity & {
    reason: string // 'left': by this user, made by the app; the server knows others
    ended_by?: Id | null
    ended_at: Iso
  }
/** Somebody nearby has opened what the user was looking for. */
export type WishMatch = OfActivity & {
  activity_type: ActivityType
  host_name?: string | null
  direct: boolean // opened for this wish
  distance_m?: number | null
}
/** A new message, as it is announced to members whose chat may not be open. */
export type ChatNotice = InRoom & {
  message_id?: Id | null
  sender_name?: string | null
  body: string
  silent?: boolean // marks the chat unread, and no more
}
export type Presence = { user_id: Id; online: boolean; last_seen_at?: Iso | null }

/** What comes with each event of the server's. */
export type ServerNews = {
  'join_request:new': JoinRequest
  'join_request:updated': JoinRequest
  'group:member_joined': InRoom & { room: ChatRoom }
  'group:member_left': InRoom & { room?: ChatRoom | null } // none: the chat is closed
  'group:member_kicked': InRoom & { user_id: Id; room?: ChatRoom | null } // none for whoever had to go
  'intent:updated': OfActivity
  'intent:reschedule_request': OfActivity
  'intent:suggestion': OfActivity
  'intent:suggestion_updated': OfActivity
  'intent:host_offer': HostOffer
  'intent:host_changed': OfActivity
  'intent:auto_cancelled': OfActivity
  'intent:again': OfActivity
  'meetup:ended': MeetupEnded
  'waitlist:seat_open': OfActivity & { custom_title?: string | null; activity_type: ActivityType }
  'nomination:updated': object
  'wish:matched': WishMatch
  'nearby:changed': Point
  'location:updated': InRoom & MeetupLocation
  'location:removed': InRoom & { user_id: Id }
  'meetup:arrived': InRoom & { user_id: Id; arrived_at: Iso }
  'meetup:met': InRoom & MeetState
  'chat:message': ChatMessage
  'chat:message_updated': Partial<ChatMessage> & Pick<ChatMessage, 'id' | 'room_id'>
  'chat:message_deleted': InRoom & { message_ids: Id[] }
  'chat:reaction': InRoom & { message_id: Id; user_id: Id; emoji?: string | null } // none: withdrawn
  'chat:receipts': InRoom & { receipt: ChatReceipt }
  'chat:settings_updated': InRoom & Pick<ChatRoom, 'message_retention'>
  'chat:cleared': InRoom
  chat_session_closed: InRoom
  'chat:notify': ChatNotice
  'friend:request': { from: Somebody }
  'friend:accepted': { friend: Somebody }
  'friend:found': { user: Person; friendship: FriendshipState }
  'friend:presence': Presence
  'handshake:confirmed': { session_id: string }
  'handshake:cancelled': { session_id: string }
  'handshake:connected': { session_id: string }
  // the same news has the same key
  'app:notice': { key: string; title: string; body: string; type: string; data?: NotificationData }
  'app:config_changed': { reason: 'pin' | 'release' }
  'system:broadcast': object
  'system:notice': object
  'session:revoked': object
}
export type ServerEvents = { [Event in keyof ServerNews]: (news: ServerNews[Event]) => void }

export type SocketAck<T> = ({ ok: true } & T) | { ok: false; error: string }

/** What the app asks, and the answer. */
type Asked = {
  'chat:join': [InRoom, { room: ChatRoom; receipts: ChatReceipt[]; messages: ChatMessage[] }]
  'chat:send': [
    InRoom & { body: string; client_id: string },
    { message: ChatMessage; support?: unknown; wellbeing?: unknown },
  ]
  'chat:react': [InRoom & { message_id: Id; emoji: string }, { emoji?: string | null }] // none: withdrawn
  'chat:screenshot': [InRoom, object]
  'location:snapshot': [InRoom, { locations: MeetupLocation[]; arrivals?: Record<Id, Iso>; meet?: MeetState }]
  'location:update': [Point & { accuracy_m?: number; mocked?: true }, object]
  'meetup:ble': [InRoom & { token: string | null; seen: BleSighting[] }, { meet?: MeetState }]
}
export type Question = keyof Asked
export type Payload<Event extends Question> = Asked[Event][0]
export type Answer<Event extends Question> = SocketAck<Asked[Event][1]>

export type ClientEvents = {
  [Event in Question]: (payload: Payload<Event>, answer: (reply: Answer<Event>) => void) => void
} & {
  'chat:leave': (room: InRoom) => void
  'chat:receipt': (upTo: InRoom & ({ read_up_to: Iso } | { delivered_up_to: Iso })) => void
  'nearby:watch': (
    area: (Point | { lat: null; lng: null }) & { slot: 'nearby' | 'activity' }, // null: no more
  ) => void
}
