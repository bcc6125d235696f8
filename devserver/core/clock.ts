import { clearTimeout, setTimeout } from 'node:timers'
import type { Iso } from '../../src/services/records/common'

/** The one time of the server. Tests move it; what falls due on the way happens in its order. */
export interface Clock {
  now(): number
  iso(plusMs?: number): Iso
  /** Runs something once its moment has come; gives the way to call it off. */
  at(moment: number, run: () => void): () => void
  /** Catches up with what is due, so that no call meets a state that is over. */
  settle(): void
  moveTo(moment: number): void
  freeze(frozen: boolean): void
  isFrozen(): boolean
  reset(): void
}

const LONGEST_TIMER_MS = 2 ** 31 - 1

export function createClock(): Clock {
  let offset = 0
  let frozenAt: number | null = null
  let momentOfRun: number | null = null
  let due: { at: number; run: () => void }[] = []
  let wake: ReturnType<typeof setTimeout> | undefined

  const present = () => frozenAt ?? Date.now() + offset
  const now = () => momentOfRun ?? present()

  function plan(): void {
    if (wake) clearTimeout(wake)
    const next = due[0]
    if (!next || frozenAt !== null) return
    wake = setTimeout(settle, Math.min(Math.max(next.at - present(), 0), LONGEST_TIMER_MS))
  }

  function runUntil(moment: number): void {
    if (momentOfRun !== null) return // what runs now may itself ask
    while (due[0] && due[0].at <= moment) {
      const next = due.shift()!
      momentOfRun = next.at
      try {
        next.run()
      } catch (error) {
        console.error(error)
      } finally {
        momentOfRun = null
      }
    }
    plan()
  }

  function settle(): void {
    runUntil(present())
  }

  return {
    now,
    iso: (plusMs = 0) => new Date(now() + plusMs).toISOString(),
    at(moment, run) {
      const entry = { at: moment, run }
      const later = due.findIndex(other => other.at > moment)
      due.splice(later < 0 ? due.length : later, 0, entry)
      plan()
      return () => {
        due = due.filter(other => other !== entry)
        plan()
      }
    },
    settle,
    moveTo(moment) {
      runUntil(moment)
      if (frozenAt === null) offset = moment - Date.now()
      else frozenAt = moment
      plan()
    },
    freeze(frozen) {
      const moment = present()
      offset = moment - Date.now()
      frozenAt = frozen ? moment : null
      plan()
    },
    isFrozen: () => frozenAt !== null,
    reset() {
      offset = 0
      frozenAt = null
      due = []
      plan()
    },
  }
}
