import { appState, onAppState } from './appState'
import { device } from './device'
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

/** From this version on the phone asks above the app; before, its code screen is a window that takes the front. */
const ASKS_ABOVE_THE_APP = 30
/** Until the app has heard that it left the front, or the answer of a prompt that has just ended. */
const MOMENT_MS = 500

const aMoment = () => new Promise(resolve => setTimeout(resolve, MOMENT_MS))

/** Whether the app is still in front after that. Behind other apps no timer runs: it would look only on the return. */
function staysInFront(): Promise<boolean> {
  return new Promise(resolve => {
    const end = (stays: boolean) => {
      clearTimeout(timer)
      stop()
      resolve(stays)
    }
    const timer = setTimeout(end, MOMENT_MS, true)
    const stop = onAppState(() => end(false))
    if (appState() !== 'active') end(false)
  })
}

export const loadLocalAuth = once<LocalAuth>(() => {
  if (!hasNative('ExpoLocalAuthentication')) return null
  const L = require('expo-local-authentication') as typeof import('expo-local-authentication')

  /** Null: the prompt had gone without an answer when the user came back to the app. */
  async function answerTo(prompt: string, cancel: string): Promise<OwnerResult | null> {
    let isOpen = true
    let isLost = false
    const stop = onAppState(async state => {
      if (state !== 'active') return
      await aMoment()
      if (!isOpen) return
      isLost = true
      await L.cancelAuthenticate().catch(() => undefined)
    })
    try {
      const result = await L.authenticateAsync({
        promptMessage: prompt,
        cancelLabel: cancel,
        disableDeviceFallback: false, // the phone's code does as well
      })
      if (result.success) return { success: true }
      return isLost ? null : { success: false, error: result.error }
    } finally {
      isOpen = false
      stop()
    }
  }

  return {
    hasHardware: L.hasHardwareAsync,
    isEnrolled: L.isEnrolledAsync,
    securityLevel: L.getEnrolledLevelAsync,
    async authenticate({ prompt, cancel }) {
      let result = await answerTo(prompt, cancel)
      while (!result) result = await answerTo(prompt, cancel)
      if (result.success || result.error !== 'user_cancel') return result
      // the phone says so whoever closed it: the user, a call, or the screen that went dark
      if ((device.apiLevel ?? 0) < ASKS_ABOVE_THE_APP) return result
      return (await staysInFront()) ? result : { success: false, error: 'system_cancel' }
    },
  }
})
