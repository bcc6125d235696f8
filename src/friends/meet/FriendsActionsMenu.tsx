/** Opens the ways to find new friends, through `connectPanel`. */
export function FriendsActionsMenu() {
  return null
}
