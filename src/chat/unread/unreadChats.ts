import { useCallback, useEffect } from 'react'
import { chatsApi } from '../../services/api'
import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'
import { onComeback } from '../../ui/comeback'
import { activeChatRoom } from './onScreen'

const REFRESH_MS = 120_000

/** The rooms with something that the user has not read. */
const unread = createStore<ReadonlySet<Id>>(new Set())

interface Refresh {
  done: Promise<void>
  /** What was learnt since the server was asked: its answer may be older. */
  news: Map<Id, boolean>
  /** Somebody else has asked since. */
  isJoined: boolean
}
let running: Refresh | null = null

onSignOut(() => {
  running = null // its answer belongs to the account that has just left
  unread.reset()
}, 'unreadChats')

function withMarks(rooms: Iterable<Id>, marks: Iterable<readonly [Id, boolean]>): Set<Id> {
  const marked = new Set(rooms)
  for (const [roomId, isUnread] of marks) {
    if (isUnread) marked.add(roomId)
    else marked.delete(roomId)
  }
  return marked
}

function mark(roomId: Id, isUnread: boolean): void {
  running?.news.set(roomId, isUnread)
  if (unread.get().has(roomId) !== isUnread) unread.set(withMarks(unread.get(), [[roomId, isUnread]]))
}

export function markRoomUnread(roomId: Id): void {
  if (roomId !== activeChatRoom()) mark(roomId, true) // who looks at a chat reads it
}

export function markRoomRead(roomId: Id): void {
  mark(roomId, false)
}

async function ask(run: Refresh): Promise<void> {
  run.isJoined = false
  const reply = await chatsApi.unread().catch(() => null) // the next refresh comes soon
  if (run !== running) return
  if (!reply && run.isJoined) return ask(run) // the line may have come back since
  running = null
  if (!reply) return
  const rooms = withMarks(reply.room_ids ?? [], run.news)
  rooms.delete(activeChatRoom() ?? '')
  unread.set(rooms)
}

/** One at a time: whoever asks meanwhile waits for the same answer. */
export function refreshUnreadChats(): Promise<void> {
  if (running) {
    running.isJoined = true
    return running.done
  }
  const run: Refresh = { done: Promise.resolve(), news: new Map(), isJoined: false }
  running = run
  run.done = ask(run)
  return run.done
}

/** How many rooms. Whoever shows the number also keeps it up to date. */
export function useUnreadChats(): number {
  useEffect(() => {
    void refreshUnreadChats()
    const timer = setInterval(refreshUnreadChats, REFRESH_MS)
    const stop = onComeback(refreshUnreadChats)
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [])
  return unread.usePart(rooms => rooms.size)
}

export const unreadRooms = unread.get

/** Another function after each change. */
export function useUnreadRoom(): (roomId: Id) => boolean {
  const rooms = unread.use()
  return useCallback(roomId => rooms.has(roomId), [rooms])
}

export function unreadBadge(count: number): string | undefined {
  if (count <= 0) return undefined
  return count > 9 ? '9+' : String(count)
}
