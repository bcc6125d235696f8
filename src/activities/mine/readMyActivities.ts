import { rememberJoinedSpots } from '../../location/meetupSpots'
import { setActivityLimits } from '../../nearby/days/dayLimits'
import { activitiesApi } from '../../services/api'
import { numberedRuns } from '../../services/numberedRuns'
import type { MyActivities } from '../../services/records/myActivities'
import { sessionGuard } from '../../services/sessionGuard'
import { rememberTitles } from '../../ui/activityTypes'

const begin = numberedRuns()

/** For all who ask for them: what only this answer tells is remembered for the rest of the app. */
export async function readMyActivities(): Promise<MyActivities> {
  const [isNewest, isMine] = [begin(), sessionGuard()]
  const mine = await activitiesApi.mine()
  if (isNewest() && isMine()) {
    setActivityLimits(mine.limits)
    rememberJoinedSpots(mine)
    rememberTitles([...mine.created, ...mine.joined])
  }
  return mine
}
