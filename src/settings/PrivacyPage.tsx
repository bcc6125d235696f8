import { TitleOnly } from '../ui/TitleOnly'

export function PrivacyPage() {
  return <TitleOnly title="legal.privacy.title" />
}
