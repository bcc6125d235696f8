import { UnfinishedTab } from '../shell/UnfinishedTab'

export function Nearby() {
  return <UnfinishedTab title="tabs.nearby" />
}
