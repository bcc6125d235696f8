import { router } from 'expo-router'
import { useOnFocus } from '../../ui/useOnFocus'

/** In place of a screen that lacks what it needs: back to the sign-in screen below it, or to a new one. */
export function ToSignIn() {
  useOnFocus(backToSignIn)
  return null
}

export function backToSignIn(): void {
  router.dismissTo('/sign-in')
}
