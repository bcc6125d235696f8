import { useCallback, useEffect, useState } from 'react'
import { onComeback } from './comeback'

/** The time, looked at `everyMs`, when the app comes back, and whenever `look` is called. */
export function useNow(everyMs: number): [now: number, look: () => void] {
  const [now, setNow] = useState(Date.now)
  const look = useCallback(() => setNow(Date.now()), [])
  useEffect(() => {
    const timer = setInterval(look, everyMs)
    const stop = onComeback(look)
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [look, everyMs])
  return [now, look]
}
