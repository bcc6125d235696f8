export function inviteCodeFromUrl(_url: string): string | null {
  return null
}
export function savePendingInvite(_code: string): void {}
export async function peekPendingInvite(): Promise<string | null> {
  return null
}
