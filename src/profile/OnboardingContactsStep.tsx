import { TitleOnly } from '../ui/TitleOnly'

export function OnboardingContactsStep() {
  return <TitleOnly title="contactsMatch.title" />
}
