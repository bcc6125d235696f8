import { useCallback, useState } from 'react'
import { wishesApi } from '../../services/api'
import type { Point } from '../../services/records/common'
import type { DemandCount } from '../../services/records/joining'
import { useFresh } from '../../ui/useFresh'
import { demandKey } from './wishRules'

const NONE: DemandCount[] = []

/** What people near a place are looking for right now. */
export function useWishDemand(position: Point | null): DemandCount[] {
  const [counts, setCounts] = useState(NONE)
  const key = position && demandKey(position)
  useFresh(
    useCallback(() => {
      if (!key) {
        setCounts(NONE)
        return
      }
      let isWanted = true
      const [lat, lng] = key.split(',').map(Number) as [number, number]
      wishesApi.demand(lat, lng).then(
        reply => {
          if (isWanted) setCounts(reply.counts)
        },
        () => undefined, // the old counts are better than none
      )
      return () => {
        isWanted = false
      }
    }, [key]),
  )
  return counts
}
