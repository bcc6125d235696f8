import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/** Where the last invitation has led; `opening` while that isn't known yet. */
const invited = createStore<'opening' | `/${string}` | null>(null)
onSignOut(invited.reset)

export const setInvitedActivity = invited.set
export const getInvitedActivity = invited.get
export const useInvitedActivity = invited.use
