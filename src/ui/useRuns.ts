import { useCallback, useEffect, useRef, useState } from 'react'
import { numberedRuns } from '../services/numberedRuns'

/** `numberedRuns` for one screen: leaving the screen voids what is still on its way, and all that begins later. */
export function useRuns(): () => () => boolean {
  const [begin] = useState(numberedRuns)
  const isGone = useRef(false)
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])
  return useCallback(() => {
    const isNewest = begin()
    return () => !isGone.current && isNewest()
  }, [begin])
}
