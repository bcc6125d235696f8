import { TitleOnly } from '../ui/TitleOnly'

export function AppLockSettings() {
  return <TitleOnly title="appLock.title" />
}
