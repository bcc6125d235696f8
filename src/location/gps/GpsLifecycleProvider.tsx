import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { loadMeetupSpots, useMeetupSpots } from '../meetupSpots'
import type { LocationResult } from '../position'
import { createGpsLifecycle } from './gpsLifecycle'
import type { GpsState } from './gpsPhases'

export interface GpsLifecycle extends Pick<GpsState, 'phase' | 'meetup' | 'distanceM'> {
  /** Where the user is, from the meetup's watch where it runs. Never fails. */
  locate(): Promise<LocationResult>
}

const Context = createContext<GpsLifecycle | null>(null)

/** Another user needs another provider. */
export function GpsLifecycleProvider({ userId, children }: { userId: Id | null; children: ReactNode }) {
  const { incoming, outgoing } = useRealtime()
  const spots = useMeetupSpots()
  const [gps] = useState(createGpsLifecycle)
  const { phase, meetup, distanceM } = gps.use()

  useEffect(() => {
    if (userId) void loadMeetupSpots(userId)
  }, [userId])
  useEffect(() => gps.start(), [gps])
  useEffect(() => gps.follow([...incoming, ...outgoing], spots), [gps, incoming, outgoing, spots])

  const value = useMemo(
    () => ({ phase, meetup, distanceM, locate: gps.locate }),
    [phase, meetup, distanceM, gps],
  )
  return <Context.Provider value={value}>{children}</Context.Provider>
}

export function useGpsLifecycle(): GpsLifecycle {
  const value = useContext(Context)
  if (!value) throw new Error('useGpsLifecycle must be used within GpsLifecycleProvider')
  return value
}
