import { TitleOnly } from '../ui/TitleOnly'

export function FriendGroupsSettings() {
  return <TitleOnly title="friendGroups.title" />
}
