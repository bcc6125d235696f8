export function SharePromptModal() {
  return null
}
