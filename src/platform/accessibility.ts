import { AccessibilityInfo, type ViewProps } from 'react-native'
import type { Stop } from './once'

export type Setting = 'reduceMotion' | 'screenReader'

/** Never fails: a question without an answer counts as no. */
export async function readSetting(setting: Setting): Promise<boolean> {
  try {
    return await (setting === 'reduceMotion'
      ? AccessibilityInfo.isReduceMotionEnabled()
      : AccessibilityInfo.isScreenReaderEnabled())
  } catch {
    return false
  }
}

export function onSetting(setting: Setting, changed: (on: boolean) => void): Stop {
  const listener = AccessibilityInfo.addEventListener(`${setting}Changed`, changed)
  return () => listener.remove()
}

/** For one value that can be stepped through. TalkBack does it, and tells the value, where it finds a slider. */
export const stepper = (value: string, _hasButtons: boolean): ViewProps => ({
  role: 'slider',
  'aria-valuetext': value,
})

/** For what a finger swipes to either side: who has only a mouse clicks there. */
export const sideClicks = (_clicked: (side: 'left' | 'right') => void): ViewProps => ({})

/** Whether a live region is read when it comes, and not only when it changes. */
export const READS_NEW_REGIONS: boolean = true

/** Says it to those who use a screen reader. What has just come up `inAlert`, a browser reads by itself. */
export function announce(text: string, _inAlert?: boolean): void {
  AccessibilityInfo.announceForAccessibility(text)
}
