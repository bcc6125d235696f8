import type { Person } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'
import { ReportBlockModal } from './ReportBlockModal'

interface Accused {
  person: Person
  onBlocked(): void
}

const accused = createStore<Accused | null>(null)
onSignOut(accused.reset)

/** For whoever stands in a list: what is being written of them, and the advice after it, outlive their row. */
export const openReport = accused.set

export function ReportHost() {
  const now = accused.use()
  const close = () => accused.set(null)
  return (
    <ReportBlockModal
      person={now?.person ?? null}
      defaultBlock={false}
      source="profile"
      onClose={close}
      onDone={({ blocked }) => {
        close()
        if (blocked) now?.onBlocked()
      }}
    />
  )
}
