export function FriendTagModal() {
  return null
}
