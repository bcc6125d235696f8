import { friendsApi } from '../../services/api'
import { numberedRuns } from '../../services/numberedRuns'
import type { Id, Person } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/** Who wants to be a friend of the user's. */
const requests = createStore<readonly Person[]>([])
const begin = numberedRuns()

export const useFriendRequests = requests.use

export async function loadFriendRequests(): Promise<void> {
  const isNewest = begin()
  const reply = await friendsApi.requests().catch(() => undefined) // the old ones are better than none
  if (reply && isNewest()) requests.set(reply.requests)
}

/** It has been answered. */
export function dropFriendRequest(userId: Id): void {
  requests.set(requests.get().filter(({ id }) => id !== userId))
}

onSignOut(() => {
  begin() // a list that is on its way belongs to the account that has just left
  requests.reset()
})
