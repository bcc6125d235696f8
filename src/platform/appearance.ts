import { hide, preventAutoHideAsync } from 'expo-splash-screen'
import { StatusBar } from 'expo-status-bar'
import { setBackgroundColorAsync } from 'expo-system-ui'
import { Appearance } from 'react-native'

/** Call it while the root layout's module loads: later the splash screen may be gone already. */
export function keepSplash(): void {
  preventAutoHideAsync().catch(() => undefined)
}

let seen = false

/** Whether the user has seen anything of the app since its script began to run. */
export function wasSeen(): boolean {
  return seen
}

export function hideSplash(): void {
  seen = true
  quietly(hide)
}

/** What the system draws itself: the window behind the app, the keyboard, its dialogs. */
export function setAppearance(scheme: 'light' | 'dark', background: string): void {
  setBackgroundColorAsync(background).catch(() => undefined)
  quietly(() => Appearance.setColorScheme(scheme))
}

export function setStatusBar(content: 'light' | 'dark'): void {
  quietly(() => StatusBar.setStyle(content, true))
}

/** Looks are never worth an error. */
function quietly(change: () => void): void {
  try {
    change()
  } catch {
    // the system keeps what it had
  }
}
