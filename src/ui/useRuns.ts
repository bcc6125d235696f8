import { useEffect, useState } from 'react'
import { numberedRuns } from '../services/numberedRuns'

/** `numberedRuns` for one screen: leaving the screen voids what is still on its way. */
export function useRuns(): () => () => boolean {
  const [begin] = useState(numberedRuns)
  useEffect(
    () => () => {
      begin()
    },
    [begin],
  )
  return begin
}
