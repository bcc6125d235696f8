import { TitleOnly } from '../ui/TitleOnly'

export function PrivacySettings() {
  return <TitleOnly title="privacySettings.title" />
}
