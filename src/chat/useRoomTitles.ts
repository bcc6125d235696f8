import { useCallback, useEffect } from 'react'
import { readMyActivities } from '../activities/mine/readMyActivities'
import { useTranslation } from '../i18n/i18n'
import type { ActivityRoom } from '../shell/realtime/joinRequests'
import { activityTitle, CUSTOM_ACTIVITY, useGivenTitles } from '../ui/activityTypes'
import { useComebacks } from '../ui/comeback'

type Room = Pick<ActivityRoom, 'intentId' | 'activityType'>

/** What the activities of these chats are called. A title that somebody gave is asked for where it isn't known yet. */
export function useRoomTitles(rooms: readonly Room[]): (room: Room) => string {
  const { t } = useTranslation()
  const titles = useGivenTitles()
  const comeback = useComebacks()
  const missing = rooms
    .flatMap(({ intentId: id, activityType }) =>
      activityType === CUSTOM_ACTIVITY && titles[id] === undefined ? [id] : [],
    )
    .join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: what failed is asked again with the next comeback
  useEffect(() => {
    if (!missing) return
    void readMyActivities().catch(() => undefined) // it is called an activity
  }, [missing, comeback])
  return useCallback(
    ({ intentId, activityType }) =>
      activityTitle(t, { activity_type: activityType, custom_title: titles[intentId] }),
    [t, titles],
  )
}
