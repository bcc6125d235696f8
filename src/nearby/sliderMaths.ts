// Called frame by frame on the thread that draws: plain numbers in, plain numbers out.

export function barFraction(value: number, top: number): number {
  'worklet'
  return top > 0 ? Math.min(Math.max(value / top, 0), 1) : 1
}

/** The value below a finger: on a step, but for the end, which is no multiple of one. Never nothing. */
export function continuousValue(fraction: number, top: number, step: number): number {
  'worklet'
  const exact = Math.min(Math.max(fraction, 0), 1) * top
  if (top - exact < step / 2) return top
  return Math.min(Math.max(Math.round(exact / step) * step, step), top)
}

/** For keys and screen readers: a twentieth of the way. */
export function steppedValue(value: number, by: 1 | -1, top: number, step: number): number {
  const size = Math.max(step, Math.round(top / 20 / step) * step)
  return Math.min(Math.max(value + by * size, step), top)
}
