export function PushBridge() {
  return null
}
