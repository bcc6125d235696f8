import { useEffect, useMemo, useState } from 'react'
import { useAppLock } from '../../account/appLock'
import { appState, onAppState } from '../../platform/appState'
import { storage } from '../../platform/storage'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { type BleStatus, hasBle, useBleStatus } from '../proximity/bleSession'
import { createMeetupRoom, type MeetupValues } from './meetupRoom'

/** Belongs to the phone: whoever signs in next finds it as it was. */
const CONFIRM_KEY = 'mevra.meetBle'

export interface Meetup extends MeetupValues {
  /** `off`: the user hasn't asked for it, and may. */
  bluetooth: 'off' | Exclude<BleStatus, 'idle'>
  confirmByBluetooth(): void
}

/** Shares the user's position with the others for as long as it is mounted. */
export function useMeetupRoom(roomId: Id): Meetup {
  const room = useMemo(() => createMeetupRoom(roomId), [roomId])
  const { socket, connected } = useRealtime()
  useEffect(() => (socket && connected ? room.receive(socket) : undefined), [room, socket, connected])

  const [isInFront, setInFront] = useState(() => appState() === 'active')
  useEffect(() => onAppState(state => setInFront(state === 'active')), [])
  const { locked, shielded } = useAppLock()
  const isSeen = isInFront && !locked && !shielded // the lock covers the map, which still stands below
  useEffect(() => (isSeen ? room.share(socket) : undefined), [room, socket, isSeen])

  const [confirms, setConfirms] = useState(false)
  useEffect(() => {
    storage.get(CONFIRM_KEY).then(
      kept => {
        if (kept === 'on') setConfirms(true)
      },
      () => undefined,
    )
  }, [])
  useEffect(() => (confirms ? room.confirm(socket) : undefined), [room, socket, confirms])

  const status = useBleStatus()
  const [canConfirm] = useState(hasBle)
  return {
    ...room.use(),
    bluetooth: confirms ? (status === 'idle' ? 'starting' : status) : canConfirm ? 'off' : 'unsupported',
    confirmByBluetooth() {
      storage.set(CONFIRM_KEY, 'on').catch(() => undefined) // it still holds for this map
      setConfirms(true)
    },
  }
}
