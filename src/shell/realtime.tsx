import { createContext, type ReactNode, useContext } from 'react'
import type { Socket } from 'socket.io-client'
import type { Id, Iso, TravelMode } from '../services/records/common'
import type { JoinReply, JoinRequest } from '../services/records/joining'

/** The chat room of an activity, known from its accepted requests. */
export interface ActivityRoom {
  intentId: Id
  activityType: string
  iAmOwner: boolean
  requests: JoinRequest[]
}

export interface MeetupEnded {
  room_id: Id
  intent_id: Id
  reason: string
  ended_by: Id | null
  ended_at: Iso
}

export interface Realtime {
  socket: Socket | null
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
  bumpFriends(): void
}

async function notYet(): Promise<never> {
  throw new Error('not connected')
}

const IDLE: Realtime = {
  socket: null,
  connected: false,
  incoming: [],
  outgoing: [],
  outgoingFor: () => null,
  findRequest: () => null,
  roomIdFor: id => id,
  rooms: [],
  removeMember: notYet,
  leave: notYet,
  requestJoin: notYet,
  respond: notYet,
  refresh: async () => undefined,
  deleteChat: notYet,
  endedMeetup: null,
  clearEndedMeetup: () => undefined,
  autoCancelled: null,
  clearAutoCancelled: () => undefined,
  activitiesVersion: 0,
  friendsVersion: 0,
  bumpFriends: () => undefined,
}

const Context = createContext<Realtime | null>(null)

export interface RealtimeProviderProps {
  token: string | null
  userId: Id | null
  children: ReactNode
}

export function RealtimeProvider({ children }: RealtimeProviderProps) {
  return <Context.Provider value={IDLE}>{children}</Context.Provider>
}

export function useRealtime(): Realtime {
  const value = useContext(Context)
  if (!value) throw new Error('useRealtime must be used within RealtimeProvider')
  return value
}
