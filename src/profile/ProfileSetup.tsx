import { TitleOnly } from '../ui/TitleOnly'

export function ProfileSetup() {
  return <TitleOnly title="onboarding.profile.title" />
}
