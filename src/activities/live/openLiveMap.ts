import { locationGranted } from '../../location/permission'
import type { Id } from '../../services/records/common'
import { setLiveModal } from '../../shell/realtime/liveModal'

/** For whoever asks for it: it shares where they are, so that is asked for here. By itself the map asks for nothing. */
export function openLiveMap(activityId: Id): void {
  setLiveModal(activityId)
  locationGranted('always').catch(() => undefined) // the map says that it doesn't know
}
