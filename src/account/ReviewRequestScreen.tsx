import { TitleOnly } from '../ui/TitleOnly'

export function ReviewRequestScreen() {
  return <TitleOnly title="reviewRequest.title" />
}
