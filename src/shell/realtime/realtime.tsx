import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { onChange } from '../../services/client'
import { numberedRuns } from '../../services/numberedRuns'
import type { Id, TravelMode } from '../../services/records/common'
import type { JoinReply, JoinRequest } from '../../services/records/joining'
import type { MeetupEnded } from '../../services/records/socket'
import { tellComeback } from '../../ui/comeback'
import { watchComebacks } from './comebacks'
import { type ActivityRoom, currentRequests, findRequest, roomIdFor, roomsOf } from './joinRequests'
import { createLiveState, type LiveState } from './liveState'
import { CATCH_UP_RETRY_MS, LINE_WAIT_MS } from './reconnect'
import { type AppSocket, connectRealtime, disconnectRealtime } from './socket'

export interface Realtime {
  /** For screens that listen to more events, or send some. Null while signed out. */
  socket: AppSocket | null
  connected: boolean
  incoming: JoinRequest[]
  outgoing: JoinRequest[]
  outgoingFor(intentId: Id): JoinRequest | null
  findRequest(id: Id): JoinRequest | null
  roomIdFor(id: Id): Id
  rooms: ActivityRoom[]
  removeMember(intentId: Id, memberId: Id): Promise<void>
  leave(intentId: Id): Promise<void>
  requestJoin(intentId: Id, replaceIds?: Id[], travelMode?: TravelMode): Promise<JoinReply>
  respond(request: JoinRequest, action: 'accept' | 'decline'): Promise<JoinRequest>
  refresh(): Promise<void>
  deleteChat(roomId: Id, scope: 'me' | 'everyone'): Promise<void>
  endedMeetup: MeetupEnded | null
  clearEndedMeetup(): void
  autoCancelled: { intent_id: Id } | null
  clearAutoCancelled(): void
  activitiesVersion: number
  friendsVersion: number
}

const Context = createContext<Realtime | null>(null)

export interface RealtimeProviderProps {
  token: string | null
  userId: Id | null
  /** Hears the events that concern the whole app. Gives what ends it. */
  listen(socket: AppSocket, live: LiveState, userId: Id | null): () => void
  /** The connection is there: what has come up without it? */
  onCatchUp(): void
  children: ReactNode
}

/** Keeps the connection of one user and what comes over it. Another user needs another provider. */
export function RealtimeProvider({ token, userId, listen, onCatchUp, children }: RealtimeProviderProps) {
  const [live] = useState(() => createLiveState(userId))
  const [socket, setSocket] = useState<AppSocket | null>(null)
  const [connected, setConnected] = useState(false)
  const key = token && (userId ?? token) // a renewed token keeps the connection

  useEffect(() => {
    if (!key) return watchComebacks(() => true, tellComeback).stop // who isn't signed in has no line
    const socket = connectRealtime(key)
    let connects = 0
    let hasMissed = true // what the server told while there was no line
    let retry: ReturnType<typeof setTimeout> | undefined
    const begin = numberedRuns()

    const stopCatchingUp = () => {
      begin()
      clearTimeout(retry)
    }
    const catchUp = async (isComeback = false) => {
      stopCatchingUp()
      hasMissed = !socket.connected // some networks let calls through and no lasting connection
      const isNewest = begin()
      const wasBehind = live.isBehind()
      onCatchUp()
      await live.reload()
      if (!isNewest()) return
      if (live.isBehind()) {
        if (socket.connected) retry = setTimeout(catchUp, CATCH_UP_RETRY_MS) // else the next comeback does it
      } else if (wasBehind && !isComeback) {
        tellComeback() // what the screens asked for meanwhile has failed as well
      }
    }
    retry = setTimeout(catchUp, LINE_WAIT_MS) // unless the line is there by then
    const comebacks = watchComebacks(
      () => socket.connected,
      () => {
        tellComeback()
        if (hasMissed || live.isBehind()) void catchUp(true)
      },
    )
    const onConnect = () => {
      setConnected(true)
      if (connects === 0) void catchUp()
      else comebacks.lineIsBack()
      connects += 1
    }
    const onDisconnect = () => {
      setConnected(false)
      hasMissed = true
      stopCatchingUp()
    }

    setSocket(socket)
    socket.on('connect', onConnect)
    socket.on('disconnect', onDisconnect)
    const stopEvents = listen(socket, live, userId)
    if (socket.connected) onConnect()
    return () => {
      stopEvents()
      socket.off('connect', onConnect)
      socket.off('disconnect', onDisconnect)
      stopCatchingUp()
      comebacks.stop()
      disconnectRealtime()
      setSocket(null)
      setConnected(false)
    }
  }, [key, live, userId, listen, onCatchUp])

  useEffect(
    () => onChange(topic => (topic === 'friends' ? live.bumpFriends() : live.bumpActivities())),
    [live],
  )

  const values = live.use()
  const value = useMemo<Realtime>(() => {
    const lists = currentRequests(values, Date.now())
    return {
      socket,
      connected,
      ...lists,
      outgoingFor: intentId => lists.outgoing.find(({ intent_id }) => intent_id === intentId) ?? null,
      findRequest: id => findRequest(lists, id),
      roomIdFor: id => roomIdFor(lists, id),
      rooms: roomsOf(lists, values.hiddenRooms),
      removeMember: live.removeMember,
      leave: live.leave,
      requestJoin: live.requestJoin,
      respond: live.respond,
      refresh: live.reload,
      deleteChat: live.deleteChat,
      endedMeetup: values.endedMeetup,
      clearEndedMeetup: live.clearEndedMeetup,
      autoCancelled: values.autoCancelled,
      clearAutoCancelled: live.clearAutoCancelled,
      activitiesVersion: values.activitiesVersion,
      friendsVersion: values.friendsVersion,
    }
  }, [live, values, socket, connected])
  return <Context.Provider value={value}>{children}</Context.Provider>
}

export function useRealtime(): Realtime {
  const value = useContext(Context)
  if (!value) throw new Error('useRealtime must be used within RealtimeProvider')
  return value
}
