export function ActivityCheckInGate() {
  return null
}
