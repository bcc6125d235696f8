/** When another try is allowed, in epoch milliseconds; null: the refusal doesn't say. */
export function retryAtMs(
  details: unknown,
  retryAfter: number | null | undefined,
  now = Date.now(),
): number | null {
  const { retry_at: retryAt } = Object(details)
  const at = typeof retryAt === 'string' ? Date.parse(retryAt) : Number.NaN
  if (!Number.isNaN(at)) return at
  return typeof retryAfter === 'number' && retryAfter > 0 ? now + retryAfter * 1000 : null
}

/** Rounded up: a countdown shows 0 only when it is over. */
export function secondsUntil(at: number | null | undefined, now: number): number {
  return at == null ? 0 : Math.max(0, Math.ceil((at - now) / 1000))
}

/** Minutes and seconds: 01:05. */
export function formatCountdown(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  const parts = [Math.floor(whole / 60), whole % 60]
  return parts.map(part => String(part).padStart(2, '0')).join(':')
}
