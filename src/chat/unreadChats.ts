import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'

const unread = createStore<ReadonlySet<string>>(new Set())
onSignOut(unread.reset, 'unreadChats')

export function markRoomUnread(roomId: string): void {
  if (!unread.get().has(roomId)) unread.set(new Set([...unread.get(), roomId]))
}

export function markRoomRead(roomId: string): void {
  if (unread.get().has(roomId)) unread.set(new Set([...unread.get()].filter(id => id !== roomId)))
}

export function useUnreadChats(): number {
  return unread.use().size
}

export function unreadBadge(count: number): string | undefined {
  if (count <= 0) return undefined
  return count > 9 ? '9+' : String(count)
}
