import { LegalPage } from './LegalPage'

export function PrivacyPage() {
  return <LegalPage doc="privacy" />
}
