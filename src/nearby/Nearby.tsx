import { TitleOnly } from '../ui/TitleOnly'

export function Nearby() {
  return <TitleOnly title="tabs.nearby" />
}
