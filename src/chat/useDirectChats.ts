import { useIsFocused } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useTranslation } from '../i18n/i18n'
import { chatApi, dmApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { DirectChat } from '../services/records/chat'
import type { Id } from '../services/records/common'
import { useRealtime } from '../shell/realtime/realtime'
import { useFresh } from '../ui/useFresh'
import { useRuns } from '../ui/useRuns'
import { onOutcome } from './session/sending'
import { markRoomRead } from './unread/unreadChats'

/** Messages often come in bursts. */
const NEWS_MS = 1500
/** From one look to the next: each is several calls, and may change the order below the finger. */
const LOOK_EVERY_MS = 10_000

async function hiddenRooms(): Promise<ReadonlySet<Id>> {
  const reply = await chatApi.hidden().catch(() => null)
  return new Set(reply?.rooms.map(({ room_id }) => room_id))
}

/** The chats with friends, and with them everything else that the list of chats shows. */
export function useDirectChats() {
  const { t } = useTranslation()
  const { socket, refresh } = useRealtime()
  const [chats, setChats] = useState<readonly DirectChat[] | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [hasAsked, setHasAsked] = useState(false)
  const begin = useRuns()
  /** Gone since the chats were asked for. */
  const gone = useRef(new Set<Id>())

  const load = useCallback(async () => {
    const isNewest = begin()
    gone.current = new Set()
    try {
      const [reply, hidden] = await Promise.all([dmApi.list(), hiddenRooms()])
      if (!isNewest()) return
      setChats(reply.chats.filter(({ room_id }) => !hidden.has(room_id) && !gone.current.has(room_id)))
      setError(null)
    } catch (failure) {
      if (isNewest()) setError(errorMessage(t, failure))
    }
  }, [begin, t])
  const loadAll = useCallback(async () => {
    await Promise.all([load(), refresh()])
    setHasAsked(true)
  }, [load, refresh])
  const drop = useCallback((roomId: Id) => {
    gone.current.add(roomId)
    setChats(now => now?.filter(({ room_id }) => room_id !== roomId) ?? null)
    markRoomRead(roomId) // nobody can open it any more
  }, [])

  useFresh(useCallback(() => void loadAll(), [loadAll]))
  const focused = useIsFocused()
  useEffect(() => {
    if (!socket || !focused) return // it is read anew when it comes to the front, not with each message of a chat above
    let timer: ReturnType<typeof setTimeout> | undefined
    let nextLook = 0
    const soon = () => {
      const look = () => {
        timer = undefined
        nextLook = performance.now() + LOOK_EVERY_MS
        void loadAll()
      }
      timer ??= setTimeout(look, Math.max(NEWS_MS, nextLook - performance.now()))
    }
    socket.on('chat:notify', soon)
    socket.on('chat:cleared', soon)
    const stopSent = onOutcome(soon)
    return () => {
      clearTimeout(timer)
      stopSent()
      socket.off('chat:notify', soon)
      socket.off('chat:cleared', soon)
    }
  }, [socket, focused, loadAll])
  useEffect(() => {
    const closed = ({ room_id }: { room_id: Id }) => drop(room_id)
    socket?.on('chat_session_closed', closed)
    return () => void socket?.off('chat_session_closed', closed)
  }, [socket, drop])

  return {
    /** Null until they have come once. */
    chats,
    error,
    load,
    loadAll,
    drop,
    /** The rooms of activities have been asked for too: if there are none, there are none. */
    knowsRooms: hasAsked && chats !== null,
  }
}
