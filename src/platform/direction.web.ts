import { record, setSettings, settingsOf } from './hook'

const running = settingsOf('direction').rightToLeft
document.documentElement.dir = running ? 'rtl' : 'ltr' // modal windows lie outside the app's own view

export function isRightToLeft(): boolean {
  return running
}

export function setNextDirection(rightToLeft: boolean): void {
  if (settingsOf('direction').applies) setSettings('direction', { rightToLeft })
}

export async function restart(reason: string): Promise<void> {
  record('direction', 'restart', reason)
  location.assign('/') // a phone starts there too
}
