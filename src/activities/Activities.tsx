import { TitleOnly } from '../ui/TitleOnly'

export function Activities() {
  return <TitleOnly title="tabs.activities" />
}
