import { useCallback, useEffect, useState } from 'react'

/** The time, looked at `everyMs`, and whenever `look` is called. */
export function useNow(everyMs: number): [now: number, look: () => void] {
  const [now, setNow] = useState(Date.now)
  const look = useCallback(() => setNow(Date.now()), [])
  useEffect(() => {
    const timer = setInterval(look, everyMs)
    return () => clearInterval(timer)
  }, [look, everyMs])
  return [now, look]
}
