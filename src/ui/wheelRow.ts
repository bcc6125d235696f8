export const WHEEL_ROW = 56

/** The row that a wheel stands on after scrolling so far. */
export function wheelRow(offset: number, count: number): number {
  if (count <= 0 || !Number.isFinite(offset)) return 0
  return Math.min(Math.max(Math.round(offset / WHEEL_ROW), 0), count - 1)
}
