import { useCallback, useMemo, useState } from 'react'
import { getCurrentCoords } from '../../location/position'
import { useOwnGender } from '../../profile/ownGender'
import { activitiesApi, friendsApi } from '../../services/api'
import type { Point } from '../../services/records/common'
import type { FriendGroup } from '../../services/records/friends'
import { useFresh } from '../../ui/useFresh'
import { useRuns } from '../../ui/useRuns'
import { setActivityLimits } from '../days/dayLimits'
import { useScreenClock } from '../days/useScreenClock'
import type { Surroundings } from './createForm'

/** As of the last look at the screen; null when it isn't known well enough to say what is too far. */
function useOwnPosition(): Point | null {
  const [position, setPosition] = useState<Point | null>(null)
  const begin = useRuns()
  useFresh(
    useCallback(() => {
      const locate = async () => {
        const isNewest = begin()
        const { coords, source } = await getCurrentCoords()
        if (isNewest()) setPosition(source === 'device' || source === 'last_known' ? coords : null)
      }
      void locate()
    }, [begin]),
  )
  return position
}

function useFriendGroups(): FriendGroup[] | null {
  const [groups, setGroups] = useState<FriendGroup[] | null>(null)
  const begin = useRuns()
  useFresh(
    useCallback(() => {
      const isNewest = begin()
      friendsApi.groups().then(
        reply => {
          if (isNewest()) setGroups(reply.groups)
        },
        () => undefined, // the old ones are better than none
      )
    }, [begin]),
  )
  return groups
}

function useFreshLimits(): void {
  const begin = useRuns()
  useFresh(
    useCallback(() => {
      const isNewest = begin()
      activitiesApi.mine().then(
        ({ limits }) => {
          if (isNewest()) setActivityLimits(limits)
        },
        () => undefined,
      )
    }, [begin]),
  )
}

export function useSurroundings(): Surroundings {
  useFreshLimits()
  const now = useScreenClock()
  const position = useOwnPosition()
  const groups = useFriendGroups()
  const gender = useOwnGender()
  return useMemo(() => ({ now, position, groups, gender }), [now, position, groups, gender])
}
