import { device } from './device'
import { hasNative } from './native'
import { once, type Stop } from './once'

/** From here on the system reports screenshots; below it, the package would need the right to read photos. */
const REPORTS_SCREENSHOTS = 34

export interface ScreenCapture {
  /** In force until every key is released. It also blanks the app in the list of recent apps. */
  block(key: string): Promise<void>
  release(key: string): Promise<void>
  onScreenshot(taken: () => void): Stop
}

export const loadScreenCapture = once<ScreenCapture>(() => {
  if (!hasNative('ExpoScreenCapture')) return null
  const S = require('expo-screen-capture') as typeof import('expo-screen-capture')
  return {
    block: S.preventScreenCaptureAsync,
    release: S.allowScreenCaptureAsync,
    onScreenshot(taken) {
      if ((device.apiLevel ?? 0) < REPORTS_SCREENSHOTS) return () => undefined
      const listener = S.addScreenshotListener(taken)
      return () => listener.remove()
    },
  }
})
