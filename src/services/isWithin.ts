/**
 * Whether `at` is less than that long ago. A time in the future is not: the phone's clock was set back, and what
 * waits for the time to pass would wait for as long again.
 */
export function isWithin(ms: number, at: number, now: number): boolean {
  return now >= at && now - at < ms
}
