import { useCallback, useState } from 'react'
import { activityQrApi } from '../../services/api'
import { codeOf } from '../../services/client'
import type { ActivityQr } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import { useFresh } from '../../ui/useFresh'
import { useRuns } from '../../ui/useRuns'

/** An activity's code and link, for a window that shows one activity: another one needs another window. */
export function useActivityQr(intentId: Id): { qr: ActivityQr | null; error: unknown } {
  const begin = useRuns()
  const [qr, setQr] = useState<ActivityQr | null>(null)
  const [error, setError] = useState<unknown>(null)
  useFresh(
    useCallback(() => {
      const isNewest = begin()
      activityQrApi.qr(intentId).then(
        reply => {
          if (isNewest()) setQr(reply)
        },
        failure => {
          if (!isNewest()) return
          if (codeOf(failure) === 'intent_not_found') setQr(null) // it leads nowhere any more
          setError(failure)
        },
      )
    }, [begin, intentId]),
  )
  return { qr, error: qr ? null : error }
}
