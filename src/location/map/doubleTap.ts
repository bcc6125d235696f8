const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_SLOP_PX = 30

export interface Tap {
  at: number
  x: number
  y: number
}

export function isDoubleTap(previous: Tap | null, tap: Tap): boolean {
  if (!previous) return false
  return (
    tap.at - previous.at <= DOUBLE_TAP_MS &&
    Math.hypot(tap.x - previous.x, tap.y - previous.y) <= DOUBLE_TAP_SLOP_PX
  )
}
