import { TitleOnly } from '../ui/TitleOnly'

export function Welcome() {
  return <TitleOnly title="onboarding.welcome.title" />
}
