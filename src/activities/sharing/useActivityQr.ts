import { useEffect, useState } from 'react'
import { activityQrApi } from '../../services/api'
import type { ActivityQr } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import { useRuns } from '../../ui/useRuns'

/** An activity's code and link, for a window that shows one activity: another one needs another window. */
export function useActivityQr(intentId: Id): { qr: ActivityQr | null; error: unknown } {
  const begin = useRuns()
  const [qr, setQr] = useState<ActivityQr | null>(null)
  const [error, setError] = useState<unknown>(null)
  useEffect(() => {
    const isHere = begin()
    activityQrApi.qr(intentId).then(
      reply => {
        if (isHere()) setQr(reply)
      },
      failure => {
        if (isHere()) setError(failure)
      },
    )
  }, [begin, intentId])
  return { qr, error }
}
