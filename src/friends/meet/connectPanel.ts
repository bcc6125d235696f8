import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/** The ways to find new friends: the header's menu opens them, and the tab below it shows them. */
export type FriendsMenuAction = 'nearby' | 'qr' | 'bump' | 'contacts'

const panel = createStore<FriendsMenuAction | null>(null)
onSignOut(panel.reset)

export const openConnectPanel = panel.set
export const closeConnectPanel = panel.reset
export const useConnectPanel = panel.use
