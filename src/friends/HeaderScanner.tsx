export function HeaderScanner() {
  return null
}
