export interface Consent {
  over18: boolean
  terms: boolean
}

export interface TermsModalProps {
  visible: boolean
  onAccept(consent: Consent): void
  busy?: boolean
  error?: string | null
  updated?: boolean
}

export function TermsModal(_: TermsModalProps) {
  return null
}
