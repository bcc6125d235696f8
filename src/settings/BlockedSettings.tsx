import { TitleOnly } from '../ui/TitleOnly'

export function BlockedSettings() {
  return <TitleOnly title="blockedScreen.title" />
}
