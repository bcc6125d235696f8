import type { Id, Iso } from './common'

export type NotificationPrefs = {
  // a missing switch counts as off
  match_activities_push: boolean
  chat_messages: boolean
  join_requests: boolean
  friend_requests: boolean
  friend_suggestions: boolean
  weekly_prompt: boolean
  smart_recommendations: boolean
  // a window may run over midnight
  active_hours_enabled: boolean
  active_hours_start: number
  active_hours_end: number
  focus_hours_enabled: boolean
  focus_hours_start: number
  focus_hours_end: number
  focus_mode_active: boolean
}
export type PrivacyPrefs = {
  // a missing switch: on, on, on, off
  suggest_me: boolean
  show_presence: boolean
  read_receipts: boolean
  share_birthday: boolean
}
export type AppConfig = {
  // ignored as a whole unless the first three are booleans
  lab_allowed: boolean
  sms_verification_enabled: boolean
  sms_share_enabled: boolean
  testing_notice?: boolean // the next two count only while this is true
  testing_mode?: 'admin_pin' | 'environment' | 'test_deployment'
  testing_server?: string // 'gateway' or 'gateway-7', 'gateway-12'; only with 'admin_pin'
}
// key: 1 to 80 characters, greeted once per device; icon: Material Design Icons name
export type Holiday = { key: string; name: string; greeting: string; icon: string; color: string }
// screens: / /activities /create /friends /buddies /settings /settings/notifications /settings/about;
// URLs: https without credentials. Anything else only closes
export type Broadcast = {
  id: string // 1 to 80 characters, shown once per device
  severity: string // 'critical', else general
  title: string
  body: string
  starts_at: Iso
  ends_at: Iso
  buttons: {
    label: string
    action: { kind: 'open_screen'; screen: string } | { kind: 'open_url'; url: string } | { kind: 'dismiss' }
  }[]
}
export type AppDetails = {
  version: string
  build: string | null
  build_date: string | null
  os: string
  os_version: string | number | null
  model: string | null
  dev: boolean
}
export type CrashReport = {
  details: AppDetails
  error: { name?: string; message: string; stack?: string; fatal: true }
  screen?: string
  occurred_at: Iso
}
export type ServerInfo = {
  // with the reply header x-mevra-side: live, next, pin_gateway or pin_gateway-7
  server: string | null
  build: string | null
  token: { signed_with: 'current' | 'previous' | 'next' | null; issued_at?: Iso; expires_at?: Iso }
  keys: { current: string; previous: string | null; next: string | null }
}
// data of a push notification and of app:notice; decides the screen that a tap opens
export type NotificationData = {
  type?: string
  room_id?: Id // chat:message, join_request:accepted: the chat
  message_id?: Id
  intent_id?: Id // with every notice about an activity. wish:matched, intent:recommendation: opens it;
  status?: string // intent_moderated with status 'rejected': the review request
  request_id?: string | number // the rest only tells two notices of one type apart
  suggestion_id?: string | number
  nomination_id?: string | number
  user_id?: string | number
  id?: string | number
}
