import { TitleOnly } from '../ui/TitleOnly'

export function MfaScreen() {
  return <TitleOnly title="mfa.title" />
}
