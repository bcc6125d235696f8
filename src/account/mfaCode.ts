const CODE_LENGTH = 6
const RECOVERY_LENGTH = 10
/** With the dash in its middle. */
export const RECOVERY_CODE_MAX = RECOVERY_LENGTH + 1

export function onlyDigits(text: string): string {
  return text.replace(/\D/g, '').slice(0, CODE_LENGTH)
}

/** What a field for a second factor keeps of the text typed into it. */
export function cleanMfaCode(text: string, recoveryAllowed: boolean): string {
  if (!recoveryAllowed) return onlyDigits(text)
  return text
    .toUpperCase()
    .replace(/[^A-Z\d-]/g, '')
    .slice(0, RECOVERY_CODE_MAX)
}

export function mfaCodeReady(code: string, recoveryAllowed: boolean): boolean {
  if (/^\d{6}$/.test(code)) return true
  return recoveryAllowed && code.replaceAll('-', '').length === RECOVERY_LENGTH
}

/** How often a wrong code may still be followed by another one; null: the server doesn't say. */
export function attemptsLeft(error: unknown): number | null {
  const { body, details } = Object(error)
  const left = Object(body).attempts_left ?? Object(details).attempts_left
  return typeof left === 'number' ? left : null
}
