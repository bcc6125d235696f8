import { useIsFocused } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useRealtime } from '../shell/realtime/realtime'

/** Reads a list again when the user has got into or out of an activity on it, or one that they are in has changed. */
export function useOwnChanges(refetch: () => void): void {
  const { activitiesVersion } = useRealtime()
  const isFocused = useIsFocused()
  const seenVersion = useRef(activitiesVersion)
  useEffect(() => {
    if (seenVersion.current === activitiesVersion) return
    seenVersion.current = activitiesVersion
    if (isFocused) refetch()
  }, [activitiesVersion, isFocused, refetch])
}
