import { useCallback } from 'react'
import type { Person } from '../../services/records/common'
import { useUntilLeft } from '../../ui/useUntilLeft'
import { type Mute, useMute } from './useMute'
import { type RetentionChoice, useRetention } from './useRetention'

export type RoomWindow = 'mute' | 'retention' | 'delete' | 'members' | 'menu'

/** The windows of the room's header, which other pieces of the screen open too. Its functions stay the same. */
export interface RoomOptions {
  /** At most one is open. */
  open: RoomWindow | null
  show(window: RoomWindow): void
  close(): void
  openMembers(): void
  openRetention(): void
  /** Shows somebody's photo in full. */
  enlarge(person: Person | null): void
  enlarged: Person | null
  mute: Mute
  retention: RetentionChoice
}

export function useRoomOptions(): RoomOptions {
  const [open, show] = useUntilLeft<RoomWindow | null>(null)
  const [enlarged, enlarge] = useUntilLeft<Person | null>(null)
  const close = useCallback(() => show(null), [show])
  const openMembers = useCallback(() => show('members'), [show])
  // by the time that a choice holds, another window may be open
  const closeOnly = (window: RoomWindow) => show(now => (now === window ? null : now))
  const mute = useMute(() => closeOnly('mute'))
  const retention = useRetention(() => closeOnly('retention'))
  const { load } = retention
  const openRetention = useCallback(() => {
    load()
    show('retention')
  }, [load, show])
  return { open, show, close, openMembers, openRetention, enlarge, enlarged, mute, retention }
}
