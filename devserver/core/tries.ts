import type { World } from '../world'
import { type Code, refuse } from './refusal.ts'

const MAX_TRIES = 5

/** Counts wrong codes of one kind. Too many lock whoever it was, each time for the next of the given times. */
export function limitTries(world: World, locked: Code, ...lockMs: [number, ...number[]]) {
  const tries = world.keep(new Map<string, { wrong: number; locks: number; lockedUntil: number }>())

  function refuseLocked(who: string): void {
    const state = tries.get(who)
    const left = (state?.lockedUntil ?? 0) - world.clock.now()
    if (!state || left <= 0) return
    const seconds = Math.ceil(left / 1000)
    refuse(locked, {
      retry_after: seconds,
      retry_at: new Date(state.lockedUntil).toISOString(),
      lockout_seconds: seconds,
      tier: state.locks,
    })
  }

  return {
    refuseLocked,
    wrong(who: string, code: Code): never {
      const state = tries.get(who) ?? { wrong: 0, locks: 0, lockedUntil: 0 }
      tries.set(who, state)
      state.wrong++
      if (state.wrong === MAX_TRIES) {
        const duration = lockMs[Math.min(state.locks, lockMs.length - 1)]!
        Object.assign(state, {
          wrong: 0,
          locks: state.locks + 1,
          lockedUntil: world.clock.now() + duration,
        })
        refuseLocked(who)
      }
      refuse(code, { attempts_left: MAX_TRIES - state.wrong, max_attempts: MAX_TRIES })
    },
    right: (who: string) => void tries.delete(who),
  }
}
