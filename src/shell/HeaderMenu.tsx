export function HeaderMenu() {
  return null
}
