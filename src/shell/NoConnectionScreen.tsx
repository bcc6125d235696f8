import { usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { onAppState } from '../platform/appState'
import { probeNow, useServerUnreachable } from '../services/reachability'
import { LAB_ENABLED } from '../services/serverOverride'
import { NoConnectionCover } from './NoConnectionCover'

const LAB = '/settings/lab'

/** Covers everything while the server can't be reached, and goes away by itself. */
export function NoConnectionScreen() {
  const onLab = usePathname() === LAB && LAB_ENABLED // where a tester may be pointing the app elsewhere
  const covering = useServerUnreachable() && !onLab
  const [wasNeeded, setWasNeeded] = useState(false)
  if (covering && !wasNeeded) setWasNeeded(true)

  useEffect(() => {
    void probeNow()
    return onAppState(state => {
      if (state === 'active') void probeNow()
    })
  }, [])
  return wasNeeded ? <NoConnectionCover visible={covering} /> : null // most starts do without it
}
