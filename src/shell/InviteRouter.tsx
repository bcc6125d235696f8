export function InviteRouter() {
  return null
}
