import { hasNative } from './native'
import { once } from './once'

export interface Clipboard {
  read(): Promise<string>
  /** `secret` keeps the text out of Android's preview: for passwords and the keys of a second factor. */
  write(text: string, secret?: boolean): Promise<void>
}

export const loadClipboard = once<Clipboard>(() => {
  if (!hasNative('ExpoClipboard')) return null
  const C = require('expo-clipboard') as typeof import('expo-clipboard')
  return {
    read: () => C.getStringAsync(),
    async write(text, secret = false) {
      await C.setStringAsync(text, { android: { isSensitive: secret } })
    },
  }
})
