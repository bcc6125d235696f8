import { UnfinishedTab } from '../shell/UnfinishedTab'

export function Buddies() {
  return <UnfinishedTab title="tabs.buddies" />
}
