import { TitleOnly } from '../ui/TitleOnly'

export function ProfileEdit() {
  return <TitleOnly title="profileEdit.title" />
}
