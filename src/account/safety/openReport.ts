import { createBus } from '../../services/bus'
import type { Person } from '../../services/records/common'

const reports = createBus<[person: Person, onBlocked: () => void]>()

/** For whoever stands in a list: what is being written of them, and the advice after it, outlive their row. */
export const openReport = reports.emit
export const onReport = reports.on
