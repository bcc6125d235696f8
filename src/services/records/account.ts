import type { Id, Iso } from './common'
import type { ErrorBody } from './errors'

export type SignInReply = {
  user_id: Id
  email?: string // absent: stored as ''
  token: string
  expires_in: number // seconds
  refresh_token: string | null // null or '': the session cannot be renewed
  has_profile: boolean // false: the app goes on to profile setup
  tos_version_accepted?: string // absent: the version the app presents
  deletion_pending?: { scheduled_deletion_at: Iso } // the app asks whether to cancel the deletion
  deletion_cancelled?: boolean // the server cancelled it on this sign-in
  google_profile?: { given_name?: string; family_name?: string; name?: string; picture?: string }
}
export type MfaChallenge = {
  // in place of a SignInReply
  mfa_required: true // exactly true
  mfa_token: string
  method: 'email' | 'totp'
  email_masked?: string // with 'email'
  recovery_allowed: boolean
}
// without a refresh_token the session can no longer be renewed
export type RefreshReply = { token: string; expires_in: number; refresh_token?: string }

export type SuspensionBody = ErrorBody & {
  // 403 user_inactive. Without suspended: true or a token: a plain error
  suspended: true
  appeal_token: string // bearer of the two appeal calls
  appeal?: Appeal
  suspended_until?: Iso // absent: no end
}
export type Appeal = { status: 'open' | 'approved' | 'rejected'; response?: string }
export type AppealStatus = { appeal?: Appeal | null; can_appeal: boolean }

export type SecondFactorStatus = { totp_enabled: boolean; recovery_codes_left: number }
export type TotpEnrolment = { secret: string; otpauth_url: string }
export type RecoveryCodes = { recovery_codes: string[] } // shown once
// dev_code fills in the code; from test servers only
export type StepUpSent = { email_masked?: string; dev_code?: string }
export type DeviceSession = {
  id: string
  device_name?: string | null
  platform: string // android ios web, or another text
  city?: string | null // never shown without a country
  country?: string | null
  country_name?: string | null // ISO 3166-1, two letters; its name
  created_at?: Iso | null
  last_seen_at?: Iso | null
  app_version?: string | null
  current: boolean // this device
}

export type LegalStatus = {
  accepted: boolean
  reason?: string // 'outdated': accepted once, changed since
  upcoming?: { version: string; effective_at: Iso }
}
export type LegalAnswer = { terms_version: '1.5.0'; terms_accepted: boolean; is_over_18: boolean }

export type DataExportStatus = {
  email_masked?: string // absent or '': no address on the account
  can_request: boolean
  retry_at?: Iso
  delay_minutes: number
  request?: {
    status: 'queued' | 'sent' | 'failed'
    send_after?: Iso
    requested_at: Iso
    sent_at?: Iso
    zip_password?: string // with 'sent', for 7 days
  }
}

export type ReportInput = {
  reason:
    | 'harassment'
    | 'incitement_or_organizing'
    | 'harmful_activity'
    | 'inappropriate_content'
    | 'fake_profile'
    | 'other'
  block: boolean
  details?: string // trimmed, 1 to 500 characters
  source?: 'profile' | 'friends_list' | 'direct_chat' | 'group_chat'
  room_id?: Id
}
// no `blocked`: what was asked. live_meetup: the two were in a live meetup, the person was removed from
// it
export type ReportReply = { blocked?: boolean; live_meetup?: true }
