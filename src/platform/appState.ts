import { AppState } from 'react-native'
import type { Stop } from './once'

/**
 * Whatever the system shows in front of the app makes it `background`: permission questions, pickers, the share
 * sheet, the lock screen. Android knows no `inactive`.
 */
export type Foreground = 'active' | 'inactive' | 'background'

/** Until the system says otherwise, an app that runs is being looked at. */
const known = (state: string | null | undefined): Foreground =>
  state === 'background' || state === 'inactive' ? state : 'active'

export function appState(): Foreground {
  return known(AppState.currentState)
}

export function onAppState(changed: (state: Foreground) => void): Stop {
  const listener = AppState.addEventListener('change', state => changed(known(state)))
  return () => listener.remove()
}
