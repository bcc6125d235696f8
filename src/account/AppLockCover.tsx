export function AppLockCover() {
  return null
}
