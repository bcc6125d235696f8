import { TitleOnly } from '../ui/TitleOnly'

export function OnboardingTagsStep() {
  return <TitleOnly title="tags.activity.title" />
}
