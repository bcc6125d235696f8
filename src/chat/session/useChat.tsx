import { useIsFocused } from 'expo-router'
import { createContext, useContext, useEffect, useMemo, useRef, useState } from 'react'
import { useBlockedPeople, withoutBlocked } from '../../account/safety/blockedPeople'
import { useRequiredSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import { appState, onAppState } from '../../platform/appState'
import type { Id } from '../../services/records/common'
import { watchScreenshots } from '../../services/screenCapture'
import { useRealtime } from '../../shell/realtime/realtime'
import { ModalCover } from '../../ui/Modal'
import { useNow } from '../../ui/useNow'
import { setActiveChatRoom } from '../unread/onScreen'
import { chatTitle, type RoomFacts, roomFacts } from './roomFacts'
import { createRoomSession, type RoomSession, type RoomState } from './roomSession'
import { isUndecided } from './rows'

const CLOCK_MS = 60_000
/** How long the messages of a group wait to be told whom the user has blocked. */
const BLOCKED_WAIT_MS = 2000

/** Everything that the pieces of the chat screen need of their room. */
export interface Chat extends RoomState, RoomFacts {
  /** Stays the same for as long as the screen shows this room. What one does goes through it. */
  session: RoomSession
  roomId: Id
  userId: Id
  title: string
  connected: boolean
  /** Advances each minute, for days and countdowns. */
  now: number
}

const Context = createContext<Chat | null>(null)
export const ChatProvider = Context.Provider

export function useChat(): Chat {
  const chat = useContext(Context)
  if (!chat) throw new Error('useChat must be used inside a chat')
  return chat
}

function useIsForeground(): boolean {
  const [state, setState] = useState(appState)
  useEffect(() => onAppState(setState), [])
  return state === 'active'
}

/** Opens a room for the screen that shows it. Another room needs another screen. */
export function useOpenChat(roomId: Id): Chat {
  const { t } = useTranslation()
  const { userId } = useRequiredSession()
  const { socket, connected, findRequest } = useRealtime()
  const [session] = useState(() => createRoomSession(roomId, userId))
  const state = session.use()
  const [now] = useNow(CLOCK_MS)
  const { room, closed, wasDirect } = state

  const focused = useIsFocused()
  const isCovered = useContext(ModalCover) !== null // locked, or about to be
  const isSeen = useIsForeground() && focused && !isCovered

  useEffect(() => session.open(), [session])
  useEffect(() => (socket ? session.attach(socket) : undefined), [session, socket])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each connection has its own time to come
  useEffect(() => session.watchForOffline(), [session, socket])

  const wasAway = useRef(false)
  useEffect(() => {
    // another screen of the same room has ended the part of both when it closed
    if (focused && wasAway.current) void session.reload()
    wasAway.current = !focused
  }, [session, focused])
  useEffect(() => {
    session.see(isSeen)
    return isSeen ? setActiveChatRoom(roomId) : undefined
  }, [session, isSeen, roomId])

  useEffect(
    () => (socket && isSeen && !closed ? watchScreenshots(session.tellScreenshot) : undefined),
    [session, socket, isSeen, closed],
  )

  const request = findRequest(roomId)
  const facts = useMemo(() => roomFacts(room, request, userId, wasDirect), [room, request, userId, wasDirect])
  const blocked = useBlockedPeople(facts.isGroup)
  const wasShown = useRef(false) // what is being read never goes again
  const [isLate, setIsLate] = useState(false)
  const isWaiting = facts.isGroup && blocked === null && !isLate && !wasShown.current // else their messages would flash up
  const rows = useMemo(() => {
    if (state.loading) return state.rows.filter(row => row.sender_id === userId && !isUndecided(row))
    return isWaiting ? [] : withoutBlocked(state.rows, blocked)
  }, [state.loading, state.rows, userId, isWaiting, blocked])
  const isShown = !state.loading && rows.length > 0
  useEffect(() => {
    if (isShown) wasShown.current = true
  }, [isShown])
  useEffect(() => {
    if (state.loading || !isWaiting) return
    const timer = setTimeout(() => setIsLate(true), BLOCKED_WAIT_MS)
    return () => clearTimeout(timer)
  }, [state.loading, isWaiting])
  return useMemo(
    () => ({
      ...state,
      ...facts,
      rows,
      loading: state.loading || isWaiting,
      session,
      roomId,
      userId,
      title: chatTitle(t, facts, room),
      connected,
      now,
    }),
    [state, facts, rows, isWaiting, session, roomId, userId, t, room, connected, now],
  )
}
