export async function loadReturnRoute(): Promise<boolean> {
  return false
}
export async function whenReturnHandled(_ms: number): Promise<void> {}
export function consumeReturnRoute(): string | null {
  return null
}
export function markReturnHandled(): void {}
