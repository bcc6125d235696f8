import { reloadAppAsync } from 'expo'
import { I18nManager } from 'react-native'

/** Of the layout that is running, whatever has been set for the next start. */
export function isRightToLeft(): boolean {
  return I18nManager.isRTL
}

export function setNextDirection(rightToLeft: boolean): void {
  I18nManager.allowRTL(rightToLeft) // alone, it would follow the phone's language
  I18nManager.forceRTL(rightToLeft)
}

export function restart(reason: string): Promise<void> {
  return reloadAppAsync(reason)
}
