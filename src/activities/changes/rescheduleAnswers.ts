import { createBus } from '../../services/bus'
import type { Id } from '../../services/records/common'

/** Which activity's new time the user has accepted or declined: the same question may stand in two places. */
const answers = createBus<[activityId: Id]>()

export const onRescheduleAnswered = answers.on
export const tellRescheduleAnswered = answers.emit
