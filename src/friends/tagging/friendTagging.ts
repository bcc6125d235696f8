import { createBus } from '../../services/bus'
import type { Person } from '../../services/records/common'

const newFriends = createBus<[person: Person]>()

/** Offers to put a new friend into the user's groups. */
export const openFriendTagging = newFriends.emit
export const onFriendTagging = newFriends.on
