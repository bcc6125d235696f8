import { Vibration } from 'react-native'
import { hasNative } from './native'
import { once } from './once'

export interface Haptics {
  selection(): void
  impact(strength: 'medium' | 'heavy'): void
}

export const loadHaptics = once<Haptics>(() => {
  if (!hasNative('ExpoHaptics')) return null
  const H = require('expo-haptics') as typeof import('expo-haptics')
  return {
    selection() {
      H.selectionAsync().catch(() => undefined)
    },
    impact(strength) {
      const style = strength === 'heavy' ? H.ImpactFeedbackStyle.Heavy : H.ImpactFeedbackStyle.Medium
      H.impactAsync(style).catch(() => undefined)
    },
  }
})

/** Milliseconds: one buzz, or pause, buzz, pause, buzz … */
export function vibrate(pattern: number | number[]): void {
  try {
    Vibration.vibrate(pattern)
  } catch {
    // a device without a vibrator
  }
}
