import { TitleOnly } from '../../ui/TitleOnly'

export function CreateIntent() {
  return <TitleOnly title="tabs.create" />
}
