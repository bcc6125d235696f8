import { TitleOnly } from '../ui/TitleOnly'

export function ActivityPreviewScreen() {
  return <TitleOnly title="activityPreview.title" />
}
