import { TitleOnly } from '../ui/TitleOnly'

export function TermsPage() {
  return <TitleOnly title="legal.terms.title" />
}
