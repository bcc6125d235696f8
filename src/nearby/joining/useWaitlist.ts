import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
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
  record: { max_participants: number } | undefined
  /** Of the user's own request. */
  status: JoinRequest['status'] | undefined
}

/** What there is to do about a group that has no place left. */
export function useWaitlist(intentId: Id, { full, record, status }: Places) {
  const { t } = useTranslation()
  const begin = useRuns()
  /** The record that has a free place although the server has said since that there is none. */
  const [outdated, setOutdated] = useState<Pick<Places, 'record'> | null>(null)
  const isFull = full || (outdated !== null && outdated.record === record)
  const newest = useRef(record)
  useLayoutEffect(() => {
    newest.current = record // it may have changed between the press and the refusal
  })
  /** Null: not known; without a position the user doesn't wait. */
  const [waiting, setWaiting] = useState<{ position: number | null } | null>(null)

  const [statusBefore, setStatusBefore] = useState(status)
  if (statusBefore !== status) {
    setStatusBefore(status)
    if (statusBefore === 'pending' && status === 'full') setOutdated({ record })
  }

  // of two people, one who leaves ends the activity: no place will ever be free
  const hasWaitlist = record?.max_participants !== 2
  const wantsIn = status === undefined || status === 'cancelled' || status === 'full'
  const mayWait = wantsIn && hasWaitlist
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each record the places may have moved on
  useEffect(() => {
    const isNewest = begin()
    if (!isFull) setWaiting(null) // with a free place there is nothing to wait for
    if (!isFull || !mayWait) return
    joinApi.waitlistStatus(intentId).then(
      ({ waitlisted, position }) => {
        if (isNewest()) setWaiting({ position: waitlisted ? (position ?? null) : null })
      },
      () => {
        if (isNewest()) setWaiting(now => now ?? { position: null }) // else there would be nothing to press
      },
    )
  }, [begin, intentId, isFull, mayWait, record])

  const change = useGuarded(async (call: () => Promise<{ position: number } | null>) => {
    try {
      const reply = await call()
      const isHere = begin() // a state that was asked for before is out of date
      if (!isHere()) return
      setWaiting({ position: reply?.position ?? null })
      if (reply) announce(t('waitlist.position', reply))
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })

  return {
    isFull,
    /** The user wants a place, and there is none. */
    isShutOut: isFull && wantsIn,
    waiting: isFull && mayWait ? waiting : null,
    busy: change.busy,
    join: () => void change.run(() => joinApi.joinWaitlist(intentId)),
    leave: () => void change.run(() => joinApi.leaveWaitlist(intentId)),
    /** The server has refused: the last place has gone since the record was loaded. */
    noteFull() {
      setOutdated({ record: newest.current })
      setWaiting(now => now ?? { position: null })
    },
  }
}
