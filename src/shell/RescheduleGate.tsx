export function RescheduleGate() {
  return null
}
