export function IpAttribution() {
  return null
}
