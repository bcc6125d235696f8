import { TitleOnly } from '../ui/TitleOnly'

export function Buddies() {
  return <TitleOnly title="tabs.buddies" />
}
