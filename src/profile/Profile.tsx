import { TitleOnly } from '../ui/TitleOnly'

export function Profile() {
  return <TitleOnly title="tabs.profile" />
}
