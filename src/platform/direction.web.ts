import { record, setSettings, settingsOf } from './hook'

/** A phone that starts anew opens what it was first opened with, not where the user has got to. */
const opened = location.href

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
  location.assign(opened)
}
