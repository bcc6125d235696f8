import type {
  ActivityType,
  Day,
  DestinationZone,
  Id,
  IntentCategory,
  Iso,
  Person,
  Point,
  TargetGender,
  TravelMode,
  Visibility,
} from './common'

export type Destination = { name: string; lat: number; lng: number } // name at most 80 characters
export type Participant = Person & { is_friend: boolean } // of the viewer

export type Intent = {
  // an open activity in the nearby list
  id: Id
  user_id: Id // the host
  display_name?: string
  avatar_url?: string
  owner_is_friend: boolean
  activity_type: ActivityType
  custom_title?: string // when present it is the title
  description?: string
  intent_category?: IntentCategory
  lat: number
  lng: number // the host's point, where people meet
  destination_name?: string
  destination_lat?: number
  destination_lng?: number // all three or none
  starts_at?: Iso // absent: running since created_at
  expires_at: Iso
  created_at: Iso
  distance_m: number // from the asked point to the destination, else to the host's point
  has_cover: boolean
  match?: { tags: string[] } // the viewer's interests that fit; absent: none
  target_gender: TargetGender
  visibility: Visibility
  allow_nominations: boolean
  max_participants: number // host included
  participant_count?: number // host not included; absent: length of participants
  spots_left?: number // absent counts as 1
  participants: Participant[] // host not included
}
export type NearbyReply = {
  intents: Intent[] // the app keeps this order
  total_available?: number // all that fit the query, before `limit`
  focus?: { intent_ids: Id[] } // live activities the user is in
  activity_limits?: ActivityLimits
}
export type ActivityLimits = { per_day: Record<Day, number>; max_per_day?: number } // absent: 5

export type IntentDraft = {
  activity_type: ActivityType // 'custom' with a custom_title
  custom_title?: string
  destination: Destination // always sent
  destination_zone_ack?: DestinationZone
  travel_mode: TravelMode
  target_gender: TargetGender
  visibility?: 'friends' // absent: public
  visible_group_ids?: Id[] // absent: all friends
  allow_nominations?: true
  age_range?: 'any_adult' // absent: 15 years up or down
  again_of?: Id // repeats this activity
  for_wish_of?: Id // opened for this friend's wish
  description?: string
  lat: number
  lng: number // the host's position
  ttl_minutes: number // 30 for "now", else 60
  intent_category?: IntentCategory
  max_participants: number // 2 to 50
  scheduled_at?: Iso // absent: now
  replace_conflict_ids?: Id[]
}
export type ModerationStatus = 'approved' | 'pending_review' | 'rejected'
export type CreatedIntent = {
  id: Id
  activity_type: ActivityType
  custom_title?: string | null
  description?: string | null
  starts_at?: Iso | null // absent: now
  expires_at: Iso
  max_participants: number
  visibility: Visibility
  lat: number
  lng: number
  moderation: { status: ModerationStatus }
}
export type IntentState = {
  moderation: { status: ModerationStatus }
  expires_at: Iso
  lat: number
  lng: number
}
export type OverlapConflict = {
  // details.conflict of activity_time_overlap
  id: Id // id and expires_at are required, else the app sees no conflict
  expires_at: Iso
  starts_at?: Iso | null
  role: 'owner' | 'member'
  custom_title?: string | null
  activity_type: ActivityType
}

export type IntentPreview = {
  // for any signed-in viewer
  id: Id
  activity_type: ActivityType
  custom_title?: string | null
  description?: string | null
  starts_at?: Iso | null
  destination_name?: string | null
  max_participants: number
  participant_count?: number
  spots_left: number // 0: full
  visibility: Visibility
  owner: Participant
  participants: Participant[]
  area?: Point | null // coarse
  viewer_status: 'none' | 'owner' | 'member' | 'pending'
}
export type ShareTeaser = {
  // for a signed-out visitor; 'private' and 'ended' carry the state alone
  state: 'public' | 'private' | 'ended' // for everyone; for friends only; over or cancelled
  activity_type?: ActivityType
  custom_title?: string
  starts_at?: Iso // absent: now
  spots_left?: number
}
/** Before the code, in the address of a shared activity. */
export const SHARE_PATH = '/a/'
// payload 'mevra://activity/<code>', share_url '<web address>/a/<code>'
export type ActivityQr = { payload: string; code: string; expires_at: Iso; share_url: string }
export type AgainTemplate = {
  template: {
    activity_type: ActivityType
    custom_title?: string | null
    description?: string | null
    intent_category?: IntentCategory
    max_participants: number
    target_gender: TargetGender
    visibility: Visibility
    visible_group_ids: Id[]
    allow_nominations: boolean
    age_range?: 'any_adult'
    travel_mode?: TravelMode
    destination?: Destination | null
  }
  starts_at: Iso // the proposed start
  participants: { display_name?: string }[]
}
export type SeasonalSuggestions = {
  ideas: { id: string }[] // in the order to show; unknown ids are skipped
  presets: {
    id: string
    label: string
    activity_type: ActivityType
    description: string
    location: 'INDOOR' | 'OUTDOOR'
  }[]
  weather?: { condition: 'clear' | 'cloudy' | 'fog' | 'rain' | 'storm' | 'snow'; temperature_c: number }
  daylight: string // only 'night' is read
}
