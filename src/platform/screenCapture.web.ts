import { lacks, onEmit, setSettings, settingsOf } from './hook'
import { once } from './once'
import type { ScreenCapture } from './screenCapture'

export const loadScreenCapture = once<ScreenCapture>(() => {
  if (lacks('screenCapture')) return null
  const others = (key: string) => settingsOf('screenCapture').blocked.filter(blocked => blocked !== key)
  return {
    block: async key => setSettings('screenCapture', { blocked: [...others(key), key] }),
    release: async key => setSettings('screenCapture', { blocked: others(key) }),
    onScreenshot: taken => onEmit('screenCapture', 'screenshot', taken),
  }
})
