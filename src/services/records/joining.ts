import type { ActivityType, Id, Iso, Person } from './common'

export type JoinRequest = {
  id: Id
  intent_id: Id
  status: 'pending' | 'accepted' | 'declined' | 'cancelled' | 'full' | 'removed'
  owner: Person // the host
  requester: Person
  // accepted: the activity's end + 12 h, as its chat room; any other status: the activity's end
  expires_at: Iso
  activity_type: ActivityType
  max_participants: number
}
// released for this one; only whether it is empty is read
export type JoinReply = JoinRequest & { replaced?: { id: Id }[] }
export type WaitlistStatus = { waitlisted: boolean; position?: number }
export type HostOffer = {
  intent_id: Id
  deadline: Iso
  custom_title?: string | null
  activity_type: ActivityType
  from_name?: string | null
}
export type Nomination = {
  id: Id
  nominator: Person
  nominee: Person
  intent: {
    host: { display_name?: string | null }
    full: boolean
    max_participants: number
    custom_title?: string | null
    activity_type: ActivityType
    starts_at?: Iso | null
    expires_at: Iso
  }
}
export type Wish = {
  activity_type: ActivityType // one wish per type
  expires_at: Iso
  audience?: 'self' | 'friends' | 'public' // absent: friends when friends_told is above 0, else self
  group_name?: string
  friends_told: number
}
export type WishBody = {
  activity_type: ActivityType
  duration: '30m' | '1h' | '2h' | 'today'
  audience: 'self' | 'friends' | 'public'
  group_id?: Id // only with 'friends'
  lat: number
  lng: number
}
export type FriendWish = { user: Person; activity_type: ActivityType; expires_at: Iso } // no place
export type DemandCount = { activity_type: ActivityType; count: number } // shown from 2 up
export type MeetupToRate = { intent_id: Id; activity_type: ActivityType; companions: Person[] }
