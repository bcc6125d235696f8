export function TermsGate() {
  return null
}
