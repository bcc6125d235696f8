import { TitleOnly } from '../ui/TitleOnly'

export function Verify() {
  return <TitleOnly title="onboarding.verify.title" />
}
