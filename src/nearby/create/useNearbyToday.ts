import { useCallback, useMemo, useRef, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { getCurrentCoords } from '../../location/position'
import { api } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Intent } from '../../services/records/activities'
import { useFresh } from '../../ui/useFresh'
import { useRuns } from '../../ui/useRuns'
import { nearbyWindow } from '../feedRules'
import type { ListAnswer } from '../joining/useKeptCards'
import { categoryCounts } from '../kinds/categories'
import { RANGE_CAP_M } from '../ranges'
import { useOwnChanges } from '../useOwnChanges'

interface Answer extends ListAnswer {
  /** With places left. */
  intents: Intent[]
  at: number
}

/** What is open around the user today, the user's own activities included. */
export function useNearbyToday() {
  const { t } = useTranslation()
  const [answer, setAnswer] = useState<Answer | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [loading, setLoading] = useState(true)
  const begin = useRuns()
  const look = useRef(0)

  const load = useCallback(
    async (quietly = false) => {
      const isNewest = begin()
      if (!quietly) {
        look.current += 1
        setLoading(true)
      }
      const { coords, source } = await getCurrentCoords()
      if (!isNewest()) return
      const { from, to } = nearbyWindow(new Date(), 0)
      try {
        const { intents } = await api.nearbyIntents({
          ...coords,
          origin: source,
          radius_m: RANGE_CAP_M,
          day_from: from.toISOString(),
          day_to: to.toISOString(),
        })
        if (!isNewest()) return
        const open = intents.filter(intent => (intent.spots_left ?? 1) > 0)
        setAnswer({ intents: open, look: look.current, at: Date.now() })
        setError(null)
      } catch (failure) {
        if (isNewest()) setError(errorMessage(t, failure)) // the last list is better than none
      } finally {
        if (isNewest()) setLoading(false)
      }
    },
    [begin, t],
  )
  useFresh(useCallback(quietly => void load(quietly), [load]))
  const refetch = useCallback(() => void load(true), [load])
  useOwnChanges(refetch)

  const counts = useMemo(() => categoryCounts(answer?.intents ?? []), [answer])
  return { answer, counts, loading, error, load, refetch }
}

export type NearbyToday = ReturnType<typeof useNearbyToday>
