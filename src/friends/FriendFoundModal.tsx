export function FriendFoundModal() {
  return null
}
