import { loadNotifications } from '../../platform/notifications'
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
  const clear = () => void loadNotifications()?.clearChat(roomId) // what the phone tells of it is read here
  clear()
  return () => {
    clear()
    if (onScreen === mine) onScreen = NONE
  }
}
