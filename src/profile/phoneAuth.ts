// The service that proves a phone number by SMS. This build has none: these stand in for it.

/** Why no code can be sent, or "ok". */
export type PhoneAuthAvailability = 'ok' | 'not_configured' | 'needs_app_build'
export type PhoneAuthFailure =
  'invalid_phone' | 'invalid_code' | 'code_expired' | 'too_many' | 'failed' | 'needs_app_build'

/** The native id of an empty view, where the service may show its check for robots. */
export const RECAPTCHA_CONTAINER_ID = 'mevra-recaptcha'

class NeedsAppBuild extends Error {
  readonly code = 'needs_app_build'
  constructor() {
    super('needs_app_build')
  }
}

export function phoneAuthAvailability(): PhoneAuthAvailability {
  return 'needs_app_build'
}

/** To a number such as +972501234567. */
export async function sendCode(_e164: string): Promise<void> {
  throw new NeedsAppBuild()
}

/** Gives the token that proves the number to our server. Errors of the service have a `code` like "auth/…". */
export async function confirmCode(_code: string): Promise<string> {
  throw new NeedsAppBuild()
}

export function phoneAuthError(_error: unknown): PhoneAuthFailure {
  return 'needs_app_build'
}
