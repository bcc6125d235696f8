import { router, useFocusEffect } from 'expo-router'
import { useCallback } from 'react'

/** In place of a screen that lacks what it needs: back to the sign-in screen below it, or to a new one. */
export function ToSignIn() {
  useFocusEffect(useCallback(backToSignIn, []))
  return null
}

export function backToSignIn(): void {
  router.dismissTo('/sign-in')
}
