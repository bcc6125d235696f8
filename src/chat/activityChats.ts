import type { Person } from '../services/records/common'
import type { ActivityRoom } from '../shell/realtime/joinRequests'

/** The host sees whom they have let in, everybody else the host. */
export function peopleOf({ iAmOwner, requests }: ActivityRoom): Person[] {
  return iAmOwner
    ? requests.map(({ requester }) => requester)
    : requests.slice(0, 1).map(({ owner }) => owner)
}

/** In a group only the organizer may. */
export function mayDeleteForEveryone({ iAmOwner, requests }: ActivityRoom): boolean {
  return iAmOwner || (requests[0]?.max_participants ?? 2) <= 2
}
