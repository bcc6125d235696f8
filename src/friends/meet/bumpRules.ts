// Forces in units of g, 1 for a phone at rest.

const JOLT_G = 1.6
/** The hardest moment of a jolt isn't its first. */
const PEAK_SETTLE_MS = 150
const COOLDOWN_MS = 2500
const MOST_G = 16
/** Sent for a press of the button, in place of a jolt. */
export const MANUAL_BUMP_G = 3
/** How often the phone is to be felt. */
export const READING_MS = 20

export interface BumpState {
  /** Null: no jolt at the moment. */
  startedAt: number | null
  peak: number
  lastBump: number
}
export interface Reading {
  x: number
  y: number
  z: number
  t: number
}

export const initialBump = (): BumpState => ({
  startedAt: null,
  peak: 0,
  lastBump: Number.NEGATIVE_INFINITY,
})

/** Takes one reading after the other. `bump` is the force of a jolt that has just ended, else null. */
export function feedBump(
  state: BumpState,
  { x, y, z, t }: Reading,
): { state: BumpState; bump: number | null } {
  if (t - state.lastBump < COOLDOWN_MS) return { state, bump: null }
  const force = Math.hypot(x, y, z)
  if (state.startedAt === null) {
    if (Math.abs(force - 1) < JOLT_G) return { state, bump: null }
    return { state: { ...state, startedAt: t, peak: force }, bump: null }
  }
  const peak = Math.max(state.peak, force)
  if (t - state.startedAt < PEAK_SETTLE_MS) return { state: { ...state, peak }, bump: null }
  return {
    state: { startedAt: null, peak: 0, lastBump: t },
    bump: Math.min(Math.round(peak * 100) / 100, MOST_G),
  }
}

/** For as long a connection can still be called off. */
export const UNDO_MS = 5000

export function countdown(start: number, now: number, total = UNDO_MS) {
  const elapsed = Math.min(Math.max(now - start, 0), total)
  return {
    secondsLeft: Math.ceil((total - elapsed) / 1000),
    fraction: elapsed / total,
    done: elapsed === total,
  }
}

/** How many of the dots in the countdown's ring are lit. */
export function litSegments(fraction: number, dots: number): number {
  const lit = Math.floor(fraction * dots + 1e-9) // 13/30 of 30 is 12.999…
  return Math.min(Math.max(lit, 0), dots)
}
