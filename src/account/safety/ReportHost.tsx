import { useEffect, useState } from 'react'
import type { Person } from '../../services/records/common'
import { onReport } from './openReport'
import { ReportBlockModal } from './ReportBlockModal'

/** The window of `openReport`. It goes with the session. */
export function ReportHost() {
  const [report, setReport] = useState<{ person: Person; onBlocked(): void } | null>(null)
  useEffect(() => onReport((person, onBlocked) => setReport({ person, onBlocked })), [])
  const close = () => setReport(null)
  return (
    <ReportBlockModal
      person={report?.person ?? null}
      defaultBlock={false}
      source="profile"
      onClose={close}
      onDone={({ blocked }) => {
        close()
        if (blocked) report?.onBlocked()
      }}
    />
  )
}
