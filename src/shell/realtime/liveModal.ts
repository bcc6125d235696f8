import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/**
 * The activity whose live map is open. Whoever opens one sets it; the map closes itself, but for news that leads to a
 * screen, which would open unseen below it.
 */
const shown = createStore<Id | null>(null)
onSignOut(shown.reset)

export const setLiveModal = shown.set
export const getLiveModal = shown.get
export const useLiveModal = shown.use
