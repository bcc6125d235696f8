import { getSecureItem } from '../platform/secureStorage'
import { isWithin } from '../services/isWithin'
import { parseJson } from '../services/parseJson'
import type { MfaChallenge, TotpEnrolment } from '../services/records/account'
import { keepSecurely } from './storedSession'

/** For so long the server takes a code. */
const GOOD_MS = 10 * 60_000

/**
 * What a code is being waited for, while its screen is open: the system may end the app as the user looks the code up
 * in another one. It is encrypted, since it may hold what only the user may know.
 */
function awaitedCode<T>(key: string) {
  function set(what: T | null): void {
    const kept = what === null ? null : { what, at: Date.now() }
    keepSecurely(key, kept).catch(() => undefined) // it only helps whom the system has thrown out
  }
  return {
    /** Null: none is waited for any more. */
    set,
    /** Of an earlier run of the app; null: it waited for none, or too long ago. */
    async get(): Promise<T | null> {
      const kept = await getSecureItem(key).catch(() => null)
      const { what, at } = Object(parseJson(kept))
      if (what && isWithin(GOOD_MS, at, Date.now())) return what
      if (kept) set(null)
      return null
    },
  }
}

/** With the address that it was sent to. */
export const signInCode = awaitedCode<string>('mevra.awaitedCode.signIn')
export const secondFactorCode = awaitedCode<MfaChallenge>('mevra.awaitedCode.secondFactor')
/** What it was asked for has to be begun again, and then takes the code that was already sent. */
export const stepUpCode = awaitedCode<true>('mevra.awaitedCode.stepUp')
export const authenticatorCode = awaitedCode<TotpEnrolment>('mevra.awaitedCode.authenticator')

const ALL = [signInCode, secondFactorCode, stepUpCode, authenticatorCode]

/** At sign-out: the next user of this phone must not find them. */
export function forgetAwaitedCodes(): void {
  for (const code of ALL) code.set(null)
}

/** At the start: their screens may never be opened again. */
export function forgetOldCodes(): void {
  for (const code of ALL) void code.get()
}
