import { useEffect, useReducer } from 'react'

/** Redraws a screen each second while a countdown runs on it. */
export function useTicks(isCounting: boolean): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    if (!isCounting) return
    const timer = setInterval(redraw, 1000)
    return () => clearInterval(timer)
  }, [isCounting])
}
