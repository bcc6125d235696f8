import type { Foreground } from './appState'
import { onSettings, settingsOf } from './hook'
import type { Stop } from './once'

export function appState(): Foreground {
  return settingsOf('appState').state ?? (document.visibilityState === 'visible' ? 'active' : 'background')
}

export function onAppState(changed: (state: Foreground) => void): Stop {
  let last = appState()
  const look = () => {
    const state = appState()
    if (state === last) return
    last = state
    changed(state)
  }
  const stop = onSettings('appState', look)
  document.addEventListener('visibilitychange', look)
  return () => {
    stop()
    document.removeEventListener('visibilitychange', look)
  }
}
