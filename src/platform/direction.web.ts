import { wasSeen } from './appearance'
import { record, setSettings, settingsOf } from './hook'

/** What a link brings is opened once; a restart doesn't come back to where the user has got to. */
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
  location.assign(wasSeen() ? '/' : opened)
}

export async function wasFollowed(_link: string): Promise<boolean> {
  return false // the page's address has changed
}
