import type { Translate } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'

const CODE_LENGTH = 6
const RECOVERY_LENGTH = 10
const RECOVERY_MAX = RECOVERY_LENGTH + 1 // with the dash in its middle

export function onlyDigits(text: string): string {
  return text.replace(/\D/g, '').slice(0, CODE_LENGTH)
}

/** What a field for a code keeps of the text typed into it. */
export function cleanMfaCode(text: string, recoveryAllowed: boolean): string {
  if (!recoveryAllowed) return onlyDigits(text)
  return text
    .toUpperCase()
    .replace(/[^A-Z\d-]/g, '')
    .slice(0, RECOVERY_MAX)
}

export function mfaCodeReady(code: string, recoveryAllowed = false): boolean {
  if (/^\d{6}$/.test(code)) return true
  return recoveryAllowed && code.replaceAll('-', '').length === RECOVERY_LENGTH
}

/** How often a wrong code may still be followed by another one; null: the server doesn't say. */
export function attemptsLeft(error: unknown): number | null {
  const { body, details } = Object(error)
  const left = Object(body).attempts_left ?? Object(details).attempts_left
  return Number.isInteger(left) && left >= 0 ? left : null
}

/** What to tell about a second factor that was refused. */
export function refusedCodeText(t: Translate, error: unknown): string {
  const left = attemptsLeft(error)
  return left === null ? errorMessage(t, error) : t('mfa.wrongCode', { count: left })
}
