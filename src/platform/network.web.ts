import { lacks, onSettings, settingsOf } from './hook'
import type { NetworkState, NetworkWatch } from './network'
import { once } from './once'

function present(): NetworkState {
  const settings = settingsOf('network')
  const connected = settings.connected ?? navigator.onLine
  return {
    connected,
    internetReachable: settings.internetReachable ?? connected,
    type: connected ? settings.type : 'NONE',
  }
}

export const loadNetwork = once<NetworkWatch>(() => {
  if (lacks('network')) return null
  return {
    current: async () => present(),
    onChange(changed) {
      const tell = () => changed(present())
      const stop = onSettings('network', tell)
      window.addEventListener('online', tell)
      window.addEventListener('offline', tell)
      return () => {
        stop()
        window.removeEventListener('online', tell)
        window.removeEventListener('offline', tell)
      }
    },
  }
})
