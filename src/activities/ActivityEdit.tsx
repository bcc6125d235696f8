import { TitleOnly } from '../ui/TitleOnly'

export function ActivityEdit() {
  return <TitleOnly title="activityEdit.title" />
}
