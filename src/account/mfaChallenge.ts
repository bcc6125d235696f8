import type { MfaChallenge } from '../services/records/account'
import { secondFactorCode } from './awaitedCode'

let challenge: MfaChallenge | null = null

/** The second step of a sign-in, for the screen that asks for it. */
export function setMfaChallenge(next: MfaChallenge | null): void {
  challenge = next
  secondFactorCode.set(next)
}

export function mfaChallenge(): MfaChallenge | null {
  return challenge
}
