export function InviteTeaser() {
  return null
}
