import { forgetUnsent } from '../../chat/session/outbox'
import { markRoomRead } from '../../chat/unread/unreadChats'
import { chatApi, type DeleteScope, joinApi } from '../../services/api'
import { ApiError, codeOf } from '../../services/client'
import { createLoader } from '../../services/loader'
import type { Id, TravelMode } from '../../services/records/common'
import type { JoinReply, JoinRequest } from '../../services/records/joining'
import type { MeetupEnded } from '../../services/records/socket'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { currentRequests, type JoinLists, upsertRequest } from './joinRequests'
import { endedByMyLeave, markEndedEarly, markRejoined, nextFeedbackPrompt } from './meetupEnded'

export interface LiveValues extends JoinLists {
  /** Chats that the user has deleted. */
  hiddenRooms: ReadonlySet<Id>
  endedMeetup: MeetupEnded | null
  /** The user's own activity that the server has cancelled, since they were accepted elsewhere. */
  autoCancelled: { intent_id: Id } | null
  /** Raised by whatever changes an activity that the user is in, so that screens read it again. */
  activitiesVersion: number
  friendsVersion: number
}

const isOf = (userId: Id | null, intentId: Id) => (request: JoinRequest) =>
  request.requester.id === userId && request.intent_id === intentId

const NOTHING: LiveValues = {
  incoming: [],
  outgoing: [],
  hiddenRooms: new Set(),
  endedMeetup: null,
  autoCancelled: null,
  activitiesVersion: 0,
  friendsVersion: 0,
}

/** What the server's events and the user's own requests have told so far. One for each user, never handed on. */
export function createLiveState(userId: Id | null) {
  const values = createStore(NOTHING)
  const change = (part: Partial<LiveValues>) => values.set({ ...values.get(), ...part })

  /** Whoever left and was accepted again takes part after all. What was cancelled is over for good. */
  function rejoin(requests: readonly JoinRequest[]): void {
    markRejoined(requests)
    const { endedMeetup } = values.get()
    if (endedMeetup?.reason !== 'left') return
    const isIn = requests.some(
      ({ status, intent_id, requester }) =>
        status === 'accepted' && intent_id === endedMeetup.intent_id && requester.id === userId,
    )
    if (isIn) change({ endedMeetup: null })
  }

  let isBehind = false
  const lists = createLoader(async isCurrent => {
    const [requests, hidden] = await Promise.all([
      joinApi.list().catch(() => null), // the old lists are better than none
      chatApi.hidden().catch(() => null),
    ])
    isBehind = !requests
    if (!requests || !isCurrent()) return
    const { incoming = [], outgoing = [] } = requests // without them the app could draw nothing at all
    rejoin(outgoing)
    const hiddenRooms = hidden && new Set(hidden.rooms.map(({ room_id }) => room_id))
    change({ incoming, outgoing, ...(hiddenRooms && { hiddenRooms }) })
  })

  function upsert(request: JoinReply): JoinReply {
    lists.outdate()
    rejoin([request])
    const { requester, status, intent_id } = request
    const isOut = status === 'cancelled' || status === 'removed'
    if (isOut && requester.id === userId) {
      markRoomRead(intent_id) // its chat is gone
      forgetUnsent({ roomId: intent_id, userId })
    }
    change(upsertRequest(values.get(), request, userId))
    return request
  }

  /** After a call without a clear reply: the lists tell what came of it. */
  async function lookUp(error: ApiError): Promise<void> {
    const isMine = sessionGuard()
    await lists.load()
    error.isPast = !isMine()
  }

  /**
   * What a call about a request came to. A lost reply doesn't tell, nor does the refusal that it isn't open any more:
   * then the server's newest `isIt` does.
   */
  async function outcome(
    call: Promise<JoinReply>,
    isIt: (request: JoinRequest) => boolean,
    wanted: JoinRequest['status'][],
  ): Promise<JoinReply> {
    try {
      return upsert(await call)
    } catch (error) {
      if (!(error instanceof ApiError) || error.isPast) throw error
      const isHandled = error.code === 'join_request_already_handled'
      if (!isHandled && !error.isNetworkError) throw error
      await lookUp(error)
      const { incoming, outgoing } = values.get()
      const request = [...incoming, ...outgoing].find(isIt)
      if (request && wanted.includes(request.status)) return upsert(request)
      const isWithdrawn = isHandled && request?.status === 'cancelled'
      throw isWithdrawn ? new ApiError(409, 'requester_unavailable') : error
    }
  }

  function endMeetup(ended: MeetupEnded): void {
    markEndedEarly(ended.intent_id)
    change({ endedMeetup: nextFeedbackPrompt(values.get().endedMeetup, ended) })
  }

  const bumpActivities = () => change({ activitiesVersion: values.get().activitiesVersion + 1 })

  return {
    get: values.get,
    use: values.use,
    /** Never fails. */
    reload: lists.load,
    /** The last reload did not reach the server. */
    isBehind: () => isBehind,
    upsert,
    endMeetup,

    async requestJoin(intentId: Id, replaceIds?: Id[], travelMode?: TravelMode): Promise<JoinReply> {
      const call = joinApi.requestJoin(intentId, replaceIds, travelMode)
      const reply = await outcome(call, isOf(userId, intentId), ['pending', 'accepted']).catch(error => {
        if (codeOf(error) === 'intent_not_found') bumpActivities() // some screen still has it
        throw error
      })
      if (reply.replaced?.length) void lists.load()
      return reply
    },
    async respond(request: JoinRequest, action: 'accept' | 'decline'): Promise<JoinRequest> {
      const call = joinApi.respond(request.intent_id, request.id, action)
      const isIt = ({ id }: JoinRequest) => id === request.id
      return outcome(call, isIt, action === 'accept' ? ['accepted'] : ['declined', 'cancelled', 'full'])
    },
    async removeMember(intentId: Id, memberId: Id): Promise<void> {
      const call = joinApi.removeMember(intentId, memberId)
      await outcome(call, isOf(memberId, intentId), ['removed', 'cancelled'])
    },
    async leave(intentId: Id): Promise<void> {
      const { outgoing } = currentRequests(values.get(), Date.now())
      const before = outgoing.find(request => request.intent_id === intentId)?.status
      await outcome(joinApi.leave(intentId), isOf(userId, intentId), ['cancelled'])
      const ended = userId && endedByMyLeave(intentId, userId, before, new Date())
      if (ended) endMeetup(ended)
    },
    async deleteChat(roomId: Id, scope: DeleteScope): Promise<void> {
      try {
        await chatApi.deleteChat(roomId, scope)
      } catch (error) {
        if (!(error instanceof ApiError) || error.isPast || !error.isNetworkError) throw error
        await lookUp(error) // to repeat it would take along what has been written since
        if (!values.get().hiddenRooms.has(roomId)) throw error
      }
      lists.outdate()
      change({ hiddenRooms: new Set([...values.get().hiddenRooms, roomId]) })
    },

    clearEndedMeetup: () => change({ endedMeetup: null }),
    autoCancel: (autoCancelled: { intent_id: Id }) => change({ autoCancelled }),
    clearAutoCancelled: () => change({ autoCancelled: null }),
    bumpActivities,
    bumpFriends: () => change({ friendsVersion: values.get().friendsVersion + 1 }),
  }
}

export type LiveState = ReturnType<typeof createLiveState>
