import { useCallback, useMemo, useState } from 'react'
import { readFriendGroups } from '../../friends/groups/readFriendGroups'
import { getCurrentCoords } from '../../location/position'
import { useOwnGender } from '../../profile/ownGender'
import type { Point } from '../../services/records/common'
import { useFresh } from '../../ui/useFresh'
import { useRuns } from '../../ui/useRuns'
import { useScreenClock } from '../days/useScreenClock'
import type { Surroundings } from './formRules'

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

function useFriendGroups() {
  const [read, setRead] = useState<Pick<Surroundings, 'groups' | 'areGroupsNew'>>({
    groups: null,
    areGroupsNew: false,
  })
  const begin = useRuns()
  const load = useCallback(() => {
    const isNewest = begin()
    setRead(({ groups }) => ({ groups, areGroupsNew: false }))
    readFriendGroups().then(
      ({ groups }) => {
        if (isNewest()) setRead({ groups, areGroupsNew: true })
      },
      () => undefined, // the old ones are better than none
    )
  }, [begin])
  useFresh(load)
  return { read, load }
}

export function useSurroundings() {
  const now = useScreenClock()
  const position = useOwnPosition()
  const { read: groups, load: readGroups } = useFriendGroups()
  const gender = useOwnGender()
  const around = useMemo<Surroundings>(
    () => ({ now, position, ...groups, gender }),
    [now, position, groups, gender],
  )
  return { around, readGroups }
}
