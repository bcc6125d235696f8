import { hasNative } from './native'
import { once } from './once'

/**
 * `system_cancel` and `app_cancel` were cut off: ask again later. `not_enrolled` and `passcode_not_set`: the
 * phone has nothing to authenticate with. Every other error is a failed attempt.
 */
export type OwnerResult = { success: true } | { success: false; error: string }

/** A question that rejects has no answer. That is not "no lock": never open the app for it. */
export interface LocalAuth {
  hasHardware(): Promise<boolean>
  isEnrolled(): Promise<boolean>
  /** 0 none, 1 screen lock, 2 weak biometrics, 3 strong biometrics */
  securityLevel(): Promise<number>
  authenticate(texts: { prompt: string; cancel: string }): Promise<OwnerResult>
}

export const loadLocalAuth = once<LocalAuth>(() => {
  if (!hasNative('ExpoLocalAuthentication')) return null
  const L = require('expo-local-authentication') as typeof import('expo-local-authentication')
  return {
    hasHardware: L.hasHardwareAsync,
    isEnrolled: L.isEnrolledAsync,
    securityLevel: L.getEnrolledLevelAsync,
    async authenticate({ prompt, cancel }) {
      const result = await L.authenticateAsync({
        promptMessage: prompt,
        cancelLabel: cancel,
        disableDeviceFallback: false, // the phone's code does as well
      })
      return result.success ? { success: true } : { success: false, error: result.error }
    },
  }
})
