import type { ActivityLimits, Destination, Participant } from './activities'
import type { ActivityType, DestinationZone, Id, Iso, Person, Visibility } from './common'

export type MyActivities = {
  created: MyActivity[]
  joined: MyActivity[]
  requested?: MyActivity[] // the answer is pending
  history: HistoryEntry[] // shown in this order
  limits: ActivityLimits
  my_suggestions?: {
    intent_id: Id
    status: 'pending' | 'approved' | 'rejected' | 'superseded' | 'withdrawn'
  }[]
  reschedule_pending?: RescheduleDecision[]
  suggestions_pending?: ChangeSuggestion[]
}
export type MyActivity = {
  id: Id
  owner: Participant
  participants: Participant[] // host not included
  activity_type: ActivityType
  custom_title?: string | null
  description?: string | null
  destination_name?: string | null
  destination_lat?: number | null
  destination_lng?: number | null
  lat?: number | null
  lng?: number | null
  starts_at?: Iso | null // absent: running since it was created
  expires_at: Iso
  max_participants: number
  status: 'published' | 'pending_review' // read on `created`
  visibility: Visibility
  live: boolean
  unread?: number // messages in its chat
  can_nominate: boolean // read on `joined`
}
// people: how many joined, for a host
export type HistoryEntry = {
  id: Id
  role: 'host' | 'member'
  people?: number
  at: Iso
  activity_type: ActivityType
}
// accepting cancels 'owner' ones and leaves the others
export type RescheduleDecision = {
  // a new time that clashes with the user's other plans
  intent_id: Id
  custom_title?: string | null
  activity_type: ActivityType
  starts_at?: Iso | null // the new start; absent: now
  conflicts: {
    id: Id
    role: 'owner' | 'member'
    custom_title?: string | null
    activity_type: ActivityType
    starts_at?: Iso | null
  }[]
}
export type ChangeSuggestion = {
  id: Id
  intent_id: Id
  suggested_by: Person
  proposed_window?: { starts_at?: Iso | null } // absent: the time stays; no starts_at: now
  previous: { starts_at?: Iso | null; destination?: { name: string } | null }
  // absent: it stays; null: it goes. The difference counts
  proposal: { destination?: { name: string } | null }
}
export type ActivityEdit = {
  // changed keys only
  scheduled_at?: Iso | null // null: start now
  ttl_minutes?: number // always with scheduled_at, 1 to 720
  destination?: Destination | null // null removes it
  destination_zone_ack?: DestinationZone
  lat?: number
  lng?: number // the meeting point
}
export type SuggestionBody = Pick<ActivityEdit, 'scheduled_at' | 'ttl_minutes' | 'destination'>
export type EditReply = { participants: { pending_decision: number } } // members asked to confirm the new time
export type ReschedulePreview = { participants: (Person & { has_conflict: boolean })[] }
