export function StepUpHost() {
  return null
}
