import type { Translate } from '../i18n/i18n'
import { ApiError } from './client'

/** Codes of the server that have a text of their own under the same name. */
const KNOWN_CODES = [
  'network_error',
  'destination_zone_ack_required',
  'profile_field_locked',
  'email_not_allowed',
  'REGION_NOT_SUPPORTED',
  'validation_error',
  'user_not_found',
  'content_rejected',
  'safety_policy_violation',
  'sensitive_data_detected',
  'offensive_language',
  'tos_version_mismatch',
  'intent_not_found',
  'unauthorized',
  'otp_invalid',
  'otp_expired',
  'otp_attempts_exceeded',
  'otp_cooldown',
  'otp_rate_limited',
  'email_unavailable',
  'google_unavailable',
  'google_token_invalid',
  'google_email_unverified',
  'apple_unavailable',
  'apple_token_invalid',
  'account_conflict',
  'sms_sign_in_removed',
  'user_inactive',
  'cannot_join_own_intent',
  'join_request_declined',
  'join_request_not_found',
  'join_request_already_handled',
  'requester_unavailable',
  'activity_daily_limit',
  'activity_create_limit',
  'activity_join_limit',
  'activity_time_overlap',
  'file_too_large',
  'rate_limited',
  'profile_not_found',
  'intent_full',
  'group_full',
  'join_window_closed',
  'member_not_found',
  'join_request_removed',
  'meetup_not_found',
  'rating_not_open_yet',
  'rating_window_closed',
  'cannot_rate_self',
  'not_allowed',
  'friend_not_found',
  'gender_required',
  'target_gender_not_allowed',
  'not_eligible',
  'media_moderation_unavailable',
  'confirmation_required',
  'edit_window_closed',
  'delete_window_closed',
  'message_deleted',
  'not_sender',
  'message_not_found',
  'invalid_birth_date',
  'age_not_eligible',
  'birth_date_required',
  'age_incompatible',
  'children_require_family_status',
  'invalid_child_age',
  'invalid_characters',
  'field_too_long',
  'reserved_name',
  'already_started',
  'invalid_schedule',
  'activity_ended',
  'nothing_to_change',
  'members_changed',
  'reschedule_not_found',
  'suggestion_pending',
  'suggestion_not_found',
  'suggestion_already_handled',
  'suggestion_withdrawn',
  'terms_acceptance_required',
  'age_confirmation_required',
  'terms_not_accepted',
  'qr_not_found',
  'invalid_qr',
  'friend_group_not_found',
  'friend_group_exists',
  'friend_group_already_internal',
  'friend_group_already_adopted',
  'too_many_friend_groups',
  'group_min_members',
  'cannot_remove_shared_member',
  'cannot_add_self',
  'already_member',
  'pin_mismatch',
  'handshake_not_found',
  'handshake_cancelled',
  'handshake_not_confirmed',
  'handshake_committed',
  'contact_sync_limit',
  'too_many_contacts',
  'invalid_contacts_payload',
  'cannot_report_self',
  'already_reported',
  'report_limit_reached',
  'appeal_pending',
  'appeal_limit_reached',
  'not_suspended',
  'export_pending',
  'export_limit_reached',
  'no_email_on_file',
  'export_not_found',
  'session_not_found',
  'current_session',
  'step_up_required',
  'step_up_invalid',
  'step_up_expired',
  'step_up_locked',
  'mfa_invalid',
  'mfa_locked',
  'mfa_code_expired',
  'mfa_token_invalid',
  'mfa_already_enrolled',
  'idea_too_short',
  'idea_too_long',
  'idea_limit_reached',
] as const

const REJECTED_MEDIA = [
  'unsupported_type',
  'corrupt',
  'animated',
  'too_small',
  'too_large_dimensions',
  'policy_violation',
] as const

/** The member of a list that a value is. */
function among<T>(list: readonly T[], value: unknown): T | undefined {
  return list.find(member => member === value)
}

/** What to tell the user about a failed call, whatever it threw. Nothing about one of somebody who has left. */
export function errorMessage(t: Translate, error: unknown): string {
  if (!(error instanceof ApiError)) return t('errors.generic')
  if (error.isPast) return ''
  if (error.code === 'media_rejected') {
    const reason = among(REJECTED_MEDIA, error.details)
    return t(reason ? `avatar.rejected.${reason}` : 'errors.generic')
  }
  if (isDestinationError(error)) return t('errors.destination_too_far')
  const code = among(KNOWN_CODES, error.code)
  return t(code ? `errors.${code}` : 'errors.generic')
}

export function isDestinationError(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false
  if (error.code === 'invalid_destination') return true
  const fields = Object(error.details)
  return error.code === 'validation_error' && ('destination.location' in fields || 'location' in fields)
}
