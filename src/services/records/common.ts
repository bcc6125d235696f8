// `x?: T | null`: the server says null or nothing, and the app gets nothing (see `withoutNulls`)

export type Id = string
export type Iso = string // '2026-03-07T09:05:00.000Z'
export type Day = string // '2026-03-07'
export type Point = { lat: number; lng: number }
// no name shows as "Someone"; avatar_url: absolute, or a path under the base URL
export type Person = { id: Id; display_name?: string | null; avatar_url?: string | null }
// coffee walk running sports food study beach games beer dancing hike community volunteer hot_chocolate
// concert gaming festival happening camping, 'custom'; any other text is shown as it is
export type ActivityType = string
export type TravelMode = 'driving' | 'walking' | 'cycling'
// the last reads as 'friends' with allow_nominations; new activities never have it
export type Visibility = 'public' | 'friends' | 'friend_brings_friend'
export type TargetGender = 'all' | 'female_only' | 'male_only'
export type IntentCategory = 'community_volunteer' | 'volunteer' // absent: an ordinary meetup
export type DestinationZone = 'area_a' | 'area_b' | 'area_c'
// outgoing: the user asked; incoming: the other asked
export type FriendshipState = 'none' | 'outgoing' | 'incoming' | 'friends' | 'blocked_by_me'
