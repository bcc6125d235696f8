import { useCallback, useState } from 'react'
import { useFresh } from '../../ui/useFresh'

/** The time of the last look at the screen, or of the midnight since: within a day it stands still. */
export function useScreenClock(): Date {
  const [clock, setClock] = useState(() => new Date())
  useFresh(useCallback(() => setClock(new Date()), []))
  return clock
}
