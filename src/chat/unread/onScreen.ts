import type { Stop } from '../../platform/once'
import type { Id } from '../../services/records/common'

interface Shown {
  roomId: Id | null
}
const NONE: Shown = { roomId: null }
let onScreen = NONE

/** The chat that somebody looks at now: it needs neither banners nor marks. */
export const activeChatRoom = (): Id | null => onScreen.roomId

/** A chat that opens above another one may come before the other has gone. */
export function setActiveChatRoom(roomId: Id): Stop {
  const mine = { roomId }
  onScreen = mine
  return () => {
    if (onScreen === mine) onScreen = NONE
  }
}
