import { onSignOut } from '../../services/resets'

let agreed: string | null = null

/**
 * For whose sign-in the user has accepted the terms. It is kept here and not in the address of the code screen:
 * any link can lead there, and none may agree in the user's name.
 */
export function agreeFor(email: string): void {
  agreed = email
}

export function hasAgreed(email: string): boolean {
  return agreed === email
}

onSignOut(() => {
  agreed = null
})
