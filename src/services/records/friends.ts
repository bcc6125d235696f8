import type { ActivityType, FriendshipState, Id, Iso, Person } from './common'
import type { ParticipationStats } from './profile'

export type Friend = Person & {
  online: boolean
  last_seen_at?: Iso | null
  birthday_today: boolean
  messages?: number // exchanged; absent: 0
  meetups?: number // together; absent: 0
  last_message_at?: Iso
  friends_since?: Iso
  last_met_at?: Iso
}
export type FriendGroup = {
  id: Id
  name: string
  member_ids: Id[] // the owner is not listed; at least one
  sharing: 'private' | 'internal' // internal: its members see it, for good
  use_count?: number // absent: 0
  last_used_at?: Iso
}
export type SharedFriendGroup = {
  // another person's internal group with the user in it
  id: Id
  name: string
  owner: { id: Id; display_name?: string | null; is_friend: boolean }
  members: { id: Id; display_name?: string | null; is_friend: boolean }[]
  adopted: boolean
}
export type FriendCard = Person & {
  friendship: FriendshipState
  is_phone_verified: boolean
  shared_activities: number
  shared_activity_types: ActivityType[]
  stats?: ParticipationStats
}
export type ContactMatch = Person & { friendship: FriendshipState }
export type PeopleSuggestion = ContactMatch & {
  reason: 'mutual_friends' | 'mutual_contacts'
  mutual_friends: number
}
// payload 'mevra://friend/<code>', seconds
export type FriendQr = { payload: string; code: string; expires_in: number }
export type BleSighting = { token: string; rssi: number }
export type NearbyBody = {
  lat: number
  lng: number
  accuracy_m: number
  ble_token: string
  ble_seen: BleSighting[]
}
export type NearbyPerson = Person & { i_tapped: boolean; they_tapped: boolean }
export type BumpBody = {
  lat: number
  lng: number
  accuracy_m: number
  peak_g: number
  ble_token: string | null
  ble_seen: BleSighting[]
}
export type HandshakeSession = {
  session_id: string
  members: (Person & { confirmed: boolean })[] // the user included
  needs_pin: boolean
  pin: string
  color: string // '#RRGGBB', behind the PIN
  my_state: 'found' | 'confirmed' | 'committed'
}
