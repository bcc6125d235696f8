import { Share } from 'react-native'
import { hasNative } from './native'
import { once } from './once'

export interface FileSharing {
  isAvailable(): Promise<boolean>
  share(uri: string, type: string, title?: string): Promise<void>
}

/** Resolves also when the user dismisses it. */
export async function shareText(message: string, title: string): Promise<void> {
  await Share.share({ message, title }, { dialogTitle: title })
}

export const loadSharing = once<FileSharing>(() => {
  if (!hasNative('ExpoSharing')) return null
  const S = require('expo-sharing') as typeof import('expo-sharing')
  return {
    isAvailable: S.isAvailableAsync,
    share: (uri, type, title) => S.shareAsync(uri, { mimeType: type, dialogTitle: title }),
  }
})
