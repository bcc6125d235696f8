import { UnfinishedTab } from '../shell/UnfinishedTab'

export function Activities() {
  return <UnfinishedTab title="tabs.activities" />
}
