import { useCallback, useEffect, useState } from 'react'
import { useRequiredSession } from '../../account/session'
import { invalidateRecentGets } from '../../services/client'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { useFresh } from '../../ui/useFresh'
import { onRescheduleAnswered } from '../changes/rescheduleAnswers'
import { nextBoundary } from './activityTimes'
import { createMyActivities, type MyActivitiesStore, type ShownActivities } from './myActivities'

/** The server needs a moment to begin or end an activity. */
const SLACK_MS = 1000
/** A timer takes no more; what is later would be at once. */
const LONGEST_TIMER_MS = 2_147_000_000

/** The user's activities, read again whenever they may have changed. */
export function useMyActivities(): { activities: MyActivitiesStore; shown: ShownActivities } {
  const { userId } = useRequiredSession()
  const [activities] = useState(() => createMyActivities(userId))
  const { load, settled, countMessage, stop } = activities
  const shown = activities.use()
  useEffect(() => stop, [stop])

  useFresh(
    useCallback(() => {
      // chats were read meanwhile, and activities may have ended
      if (activities.get().mine) invalidateRecentGets()
      void load()
    }, [activities, load]),
  )

  const { socket, activitiesVersion, friendsVersion, incoming, outgoing } = useRealtime()
  const requests = [...incoming, ...outgoing].map(({ id, status }) => `${id} ${status}`).join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes these has changed the activities
  useEffect(() => {
    const timer = setTimeout(load, 0) // once for all that comes together
    return () => clearTimeout(timer)
  }, [load, activitiesVersion, friendsVersion, requests])

  useEffect(
    () =>
      onRescheduleAnswered(answered => {
        const isOpen = ({ intent_id }: { intent_id: Id }) => intent_id !== answered
        void settled(mine => ({ reschedule_pending: mine.reschedule_pending?.filter(isOpen) }))
      }),
    [settled],
  )

  useEffect(() => {
    if (!socket) return
    const count = ({ room_id }: { room_id: Id }) => countMessage(room_id)
    socket.on('chat:notify', count)
    return () => void socket.off('chat:notify', count)
  }, [socket, countMessage])

  const { mine, at } = shown
  const boundary = mine && nextBoundary([...mine.created, ...mine.joined], at)
  // biome-ignore lint/correctness/useExhaustiveDependencies: after the longest timer the same boundary may lie ahead
  useEffect(() => {
    if (boundary === null) return
    const delayMs = Math.min(boundary - Date.now() + SLACK_MS, LONGEST_TIMER_MS)
    const timer = setTimeout(() => {
      invalidateRecentGets() // an answer of a few seconds ago knows nothing of it
      void load()
    }, delayMs)
    return () => clearTimeout(timer)
  }, [boundary, at, load])

  return { activities, shown }
}
