import { useCallback, useEffect, useState } from 'react'
import { onAppState } from '../../platform/appState'
import { useOnFocus } from '../../ui/useOnFocus'

const CHECK_MS = 60_000

/** Within a day the time stands still: texts that depend on the day need not be drawn each minute. */
export function nextClock(previous: Date, now: Date): Date {
  return previous.toDateString() === now.toDateString() ? previous : now
}

/** The time of the last look at the screen, or of the midnight since. */
export function useScreenClock(): Date {
  const [clock, setClock] = useState(() => new Date())
  useOnFocus(useCallback(() => setClock(new Date()), []))
  useEffect(() => {
    const timer = setInterval(() => setClock(previous => nextClock(previous, new Date())), CHECK_MS)
    const stop = onAppState(state => {
      if (state === 'active') setClock(new Date())
    })
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [])
  return clock
}
