import { useEffect, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { joinApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'

export interface Places {
  /** As the record says. */
  full: boolean
  /** The activity as it was last loaded. */
  record: object | undefined
  /** Of the user's own request. */
  status: JoinRequest['status'] | undefined
}

/** What there is to do about a group that has no place left. */
export function useWaitlist(intentId: Id, { full, record, status }: Places) {
  const { t } = useTranslation()
  const begin = useRuns()
  /** The record that has a free place although the server has said since that there is none. */
  const [outdated, setOutdated] = useState<{ record: object | undefined } | null>(null)
  const isFull = full || (outdated !== null && outdated.record === record)
  /** Null: not known; without a position the user doesn't wait. */
  const [waiting, setWaiting] = useState<{ position: number | null } | null>(null)

  const [statusBefore, setStatusBefore] = useState(status)
  if (statusBefore !== status) {
    setStatusBefore(status)
    if (statusBefore === 'pending' && status === 'full') setOutdated({ record })
  }

  const mayWait = status === undefined || status === 'cancelled' || status === 'full'
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each record the places may have moved on
  useEffect(() => {
    const isNewest = begin()
    if (!isFull) setWaiting(null) // with a free place there is nothing to wait for
    if (!isFull || !mayWait) return
    joinApi.waitlistStatus(intentId).then(
      ({ waitlisted, position }) => {
        if (isNewest()) setWaiting({ position: waitlisted ? (position ?? null) : null })
      },
      () => undefined, // whoever asks for a place is told
    )
  }, [begin, intentId, isFull, mayWait, record])

  const change = useGuarded(async (call: () => Promise<{ position: number } | null>) => {
    try {
      const reply = await call()
      const isHere = begin() // a state that was asked for before is out of date
      if (isHere()) setWaiting({ position: reply?.position ?? null })
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })

  return {
    isFull,
    waiting: isFull && mayWait ? waiting : null,
    busy: change.busy,
    join: () => void change.run(() => joinApi.joinWaitlist(intentId)),
    leave: () => void change.run(() => joinApi.leaveWaitlist(intentId)),
    /** The server has refused: the last place has gone since the record was loaded. */
    noteFull() {
      setOutdated({ record })
      setWaiting(now => now ?? { position: null })
    },
  }
}
