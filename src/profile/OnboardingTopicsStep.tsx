import { TitleOnly } from '../ui/TitleOnly'

export function OnboardingTopicsStep() {
  return <TitleOnly title="tags.topic_love.title" />
}
