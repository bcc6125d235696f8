import type { Stop } from '../../platform/once'
import type { Id } from '../../services/records/common'
import { setActiveChatRoom } from '../../shell/notifications/banners'

let onScreen: { roomId: Id } | null = null

/** The chat that somebody looks at now: it needs neither banners nor marks. */
export const roomOnScreen = (): Id | null => onScreen?.roomId ?? null

/** A chat that opens above another one may come before the other has gone. */
export function showOnScreen(roomId: Id): Stop {
  const mine = { roomId }
  onScreen = mine
  setActiveChatRoom(roomId)
  return () => {
    if (onScreen !== mine) return
    onScreen = null
    setActiveChatRoom(null)
  }
}
