import { lacks, record, setSettings, settingsOf } from './hook'
import type { LocalAuth } from './localAuth'
import { once } from './once'

export const loadLocalAuth = once<LocalAuth>(() => {
  if (lacks('localAuth')) return null
  return {
    hasHardware: async () => settingsOf('localAuth').hardware,
    isEnrolled: async () => settingsOf('localAuth').enrolled,
    securityLevel: async () => settingsOf('localAuth').level,
    async authenticate(texts) {
      record('localAuth', 'authenticate', texts)
      const [answer = 'success', ...answers] = settingsOf('localAuth').answers
      setSettings('localAuth', { answers })
      return answer === 'success' ? { success: true } : { success: false, error: answer }
    },
  }
})
