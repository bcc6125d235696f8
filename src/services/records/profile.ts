import type { ActivityType, Day } from './common'

export type MaritalStatus = 'single' | 'married' | 'divorced' | 'widowed'
export type Gender = 'male' | 'female'
export type UserProfile = {
  display_name: string
  last_name?: string | null
  phone?: string | null // as typed: digits, single hyphens, optional leading '+'; not E.164
  gender?: Gender | null // once set it cannot be changed, nor can birth_date
  birth_date?: Day | null
  marital_status?: MaritalStatus | null
  avatar_url?: string | null
  avatar_pending: boolean // a new photo waits for review; others still see the old one
  name_pending_review: boolean
  is_phone_verified: boolean
  activity_check_in_due: boolean // opens the weekly interests check-in
  moderation?: { status: string } // in the PATCH reply; 'pending_review': saved, waits for review
}
// may arrive more than once during sign-up: the last one counts, gender and birth_date included
export type ProfileUpsert = {
  display_name: string
  last_name?: string
  phone?: string
  birth_date: Day
  gender: Gender
  marital_status?: MaritalStatus
  languages: [string]
}
export type ProfilePatch = {
  // changed keys only; here null clears a value
  display_name?: string
  last_name?: string | null
  phone?: string | null
  birth_date?: Day
  gender?: Gender
  marital_status?: MaritalStatus | null
}
export type Child = { id: string; age: number } // sent as { age }; 0 to 18, at most 5, order kept
/** In one list. */
export const MAX_INTERESTS = 20
/** In UTF-16 units. */
export const INTEREST_LABEL_MAX = 150
export type TagKind = 'activity' | 'topic_love' | 'topic_avoid' // topic_avoid is never shown to others
// sent without id; suggestions have this form too
export type Interest = { id: string; label: string; activity_type?: ActivityType | null }
export type ParticipationStats = {
  friends: number
  hosted: number
  people_came: number
  punctuality: { score?: number | null; detected: number } // score 0 to 1, absent: too few meetups
  shares: number
  badges: ('punctual' | 'host' | 'social' | 'connector' | 'active')[]
}
// no has_phone: there is one when phone is there
export type PhoneStatus = { is_phone_verified: boolean; has_phone?: boolean; phone?: string | null }
