export function ErrorPopupHost() {
  return null
}
