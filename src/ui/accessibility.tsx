import type { ReactNode } from 'react'

export interface A11yPrefs {
  textScale: number
  highContrast: boolean
  screenReader: boolean
  reduceMotion: boolean
  enhancedFeedback: boolean
  showNavArrows: boolean
  largeTargets: boolean
}

export const DEFAULT_A11Y: A11yPrefs = {
  textScale: 1,
  highContrast: false,
  screenReader: false,
  reduceMotion: false,
  enhancedFeedback: false,
  showNavArrows: false,
  largeTargets: false,
}

export async function loadStoredA11y(): Promise<A11yPrefs> {
  return DEFAULT_A11Y
}

export function AccessibilityProvider({ children }: { initial?: A11yPrefs; children: ReactNode }) {
  return <>{children}</>
}

export function useReducedMotion(): boolean {
  return false
}
