import { TitleOnly } from '../ui/TitleOnly'

export function Friends() {
  return <TitleOnly title="tabs.friends" />
}
