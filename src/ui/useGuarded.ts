import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { clearError, standingError } from './popups'

export interface Guarded<Args extends unknown[]> {
  busy: boolean
  run: (...args: Args) => Promise<void>
}

/** An action that can't start again while it runs. */
export function useGuarded<Args extends unknown[]>(action: (...args: Args) => Promise<void>): Guarded<Args> {
  const [busy, setBusy] = useState(false)
  const running = useRef(false) // `busy` is a redraw late, and a second press can come before it
  const failure = useRef<number | null>(null)
  const latest = useRef(action)
  useLayoutEffect(() => {
    latest.current = action // later than that, the first press on what has just been drawn would run the old one
  })

  const run = useCallback(async (...args: Args) => {
    if (running.current) return
    running.current = true
    setBusy(true)
    clearError(failure.current)
    const before = standingError()
    try {
      await latest.current(...args)
    } finally {
      const now = standingError()
      failure.current = now === before ? null : now
      running.current = false
      setBusy(false)
    }
  }, [])
  return { busy, run }
}
