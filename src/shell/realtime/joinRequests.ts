import type { Id } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'

export interface JoinLists {
  /** For the user's own activities. */
  incoming: JoinRequest[]
  /** The user's own. */
  outgoing: JoinRequest[]
}

/** The chat room of an activity, known from its accepted requests. */
export interface ActivityRoom {
  intentId: Id
  activityType: string
  iAmOwner: boolean
  requests: JoinRequest[]
}

/** A new or changed request goes first in the list that it belongs to; somebody else's is in neither. */
export function upsertRequest(
  { incoming, outgoing }: JoinLists,
  request: JoinRequest,
  userId: Id | null,
): JoinLists {
  const first = (list: JoinRequest[]) => [request, ...list.filter(({ id }) => id !== request.id)]
  return {
    incoming: request.owner.id === userId ? first(incoming) : incoming,
    outgoing: request.requester.id === userId ? first(outgoing) : outgoing,
  }
}

/** Without those whose time has passed or can't be read. */
export function currentRequests({ incoming, outgoing }: JoinLists, now: number): JoinLists {
  const isCurrent = ({ expires_at }: JoinRequest) => Date.parse(expires_at) > now
  return { incoming: incoming.filter(isCurrent), outgoing: outgoing.filter(isCurrent) }
}

/** By its own id, else by its activity's. */
export function findRequest({ incoming, outgoing }: JoinLists, id: Id): JoinRequest | null {
  const byId = (request: JoinRequest) => request.id === id
  const byActivity = (request: JoinRequest) => request.intent_id === id
  return (
    incoming.find(byId) ??
    outgoing.find(byId) ??
    outgoing.find(byActivity) ??
    incoming.find(byActivity) ??
    null
  )
}

/** An activity and its chat have the same id, which a request names. */
export function roomIdFor({ incoming, outgoing }: JoinLists, id: Id): Id {
  return [...incoming, ...outgoing].find(request => request.id === id)?.intent_id ?? id
}

export function roomsOf({ incoming, outgoing }: JoinLists, hidden: ReadonlySet<Id>): ActivityRoom[] {
  const rooms = new Map<Id, ActivityRoom>()
  const add = (request: JoinRequest, iAmOwner: boolean) => {
    const { status, intent_id: intentId, activity_type: activityType } = request
    if (status !== 'accepted' || hidden.has(intentId)) return
    const room = rooms.get(intentId)
    if (room) room.requests.push(request)
    else rooms.set(intentId, { intentId, activityType, iAmOwner, requests: [request] })
  }
  for (const request of incoming) add(request, true)
  for (const request of outgoing) add(request, false)
  return [...rooms.values()]
}
