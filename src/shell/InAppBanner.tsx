export function InAppBanner() {
  return null
}
