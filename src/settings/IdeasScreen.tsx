import { TitleOnly } from '../ui/TitleOnly'

export function IdeasScreen() {
  return <TitleOnly title="improvementIdeas.title" />
}
