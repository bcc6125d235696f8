import { useEffect, useRef } from 'react'
import { numberedRuns } from '../services/numberedRuns'

/** `numberedRuns` for one screen: leaving the screen voids what is still on its way. */
export function useRuns(): () => () => boolean {
  const runs = useRef<ReturnType<typeof numberedRuns> | null>(null)
  runs.current ??= numberedRuns()
  const begin = runs.current
  useEffect(
    () => () => {
      begin()
    },
    [begin],
  )
  return begin
}
