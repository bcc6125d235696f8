import { DEFAULT_COUNTRY_CODE, toE164 } from './phoneNumbers'

const PHONE_INPUT_RE = /^\+?[0-9-]+$/
/** Without hyphens and the plus. */
const PHONE_MIN_DIGITS = 7
const PHONE_MAX_DIGITS = 15
const PHONE_MAX_LENGTH = 20

/** `value`: as the profile keeps it, with the user's own hyphens. */
export type PhoneCheck = { ok: false } | { ok: true; value: string; e164: string }

/** What the phone field keeps of a text. Too many characters are dropped without being called wrong. */
export function filterPhoneInput(text: string): { value: string; rejected: boolean } {
  const characters = [...text]
  const allowed = characters.filter(
    (character, i) => /[0-9-]/.test(character) || (character === '+' && i === 0),
  )
  return {
    value: allowed.slice(0, PHONE_MAX_LENGTH).join(''),
    rejected: allowed.length < characters.length,
  }
}

export function checkProfilePhone(text: string, dialCode = DEFAULT_COUNTRY_CODE): PhoneCheck {
  const typed = text.trim()
  if (typed.length > PHONE_MAX_LENGTH || !PHONE_INPUT_RE.test(typed)) return { ok: false }
  const plus = typed.startsWith('+') ? '+' : ''
  const number = typed.slice(plus.length).replace(/-{2,}/g, '-').replace(/^-|-$/g, '')
  const digits = number.replaceAll('-', '').length
  if (digits < PHONE_MIN_DIGITS || digits > PHONE_MAX_DIGITS) return { ok: false }

  // whoever reads a number without a code takes it for a local one
  const isForeign = !plus && dialCode !== DEFAULT_COUNTRY_CODE && number.startsWith('0')
  const value = isForeign ? `+${dialCode}-${number.slice(1).replace(/^-/, '')}` : plus + number
  const e164 = toE164(value, dialCode)
  return e164 ? { ok: true, value, e164 } : { ok: false }
}

/** What a typed number changes in the profile; null removes the number there. */
export function phonePatch(
  text: string,
  stored: string | null | undefined,
  dialCode = DEFAULT_COUNTRY_CODE,
): 'unchanged' | 'invalid' | { phone: string | null } {
  const typed = text.trim()
  if (typed === (stored ?? '')) return 'unchanged'
  if (!typed) return { phone: null }
  const check = checkProfilePhone(typed, dialCode)
  if (!check.ok) return 'invalid'
  return check.value === stored ? 'unchanged' : { phone: check.value }
}
