import { type BareKey, type Translate, textIfKnown } from '../../i18n/i18n'

/** Codes with a text of their own, for everything that one does in a chat. */
const CHAT_ERROR_CODES = [
  'media_rejected',
  'file_too_large',
  'voice_not_understood',
  'sensitive_data_detected',
  'offensive_language',
  'room_not_found',
  'rate_limited',
  'content_rejected',
  'validation_error',
  'network_error',
  'cannot_message',
  'invalid_reaction',
  'message_not_found',
] as const

/** Why a message, a photo or a reaction did not get through. `media.` and a reason: what photos are refused for. */
export function reasonText(t: Translate, code: string | undefined): string {
  const known = CHAT_ERROR_CODES.find(one => one === code)
  const key: BareKey = known ? `chat.errors.${known}` : 'errors.generic'
  const media = code?.startsWith('media.') && textIfKnown(`chat.media.errors.${code.slice('media.'.length)}`)
  return media || t(key)
}

const PASSING = new Set([
  'network_error',
  'timeout',
  'rate_limited',
  'in_progress',
  'terms_acceptance_required',
  'unknown_error',
  'internal_error',
  'service_busy',
])

/** Whether the same may get through later; no code counts as a passing failure. */
export function keepForRetry(code: string | undefined): boolean {
  return !code || PASSING.has(code)
}
