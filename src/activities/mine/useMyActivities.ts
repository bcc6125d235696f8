import { useIsFocused } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { useRequiredSession } from '../../account/session'
import { invalidateRecentGets } from '../../services/recentGets'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { useFresh } from '../../ui/useFresh'
import { onRescheduleAnswered } from '../changes/rescheduleAnswers'
import { nextNewsIn } from './activityTimes'
import { createMyActivities, type MyActivitiesStore, type ShownActivities } from './myActivities'

/** The user's activities, read again whenever they may have changed. */
export function useMyActivities(): { activities: MyActivitiesStore; shown: ShownActivities } {
  const { userId } = useRequiredSession()
  const [activities] = useState(() => createMyActivities(userId))
  const { load, settled, countMessage, stop } = activities
  const shown = activities.use()
  useEffect(() => stop, [stop])

  useFresh(
    useCallback(
      quietly => {
        // chats were read meanwhile, and activities may have ended
        if (activities.get().mine) invalidateRecentGets()
        void load(quietly)
      },
      [activities, load],
    ),
  )

  const { socket, activitiesVersion, friendsVersion, incoming, outgoing } = useRealtime()
  const states = [...incoming, ...outgoing].map(({ id, status }) => `${id} ${status}`)
  const requests = states.sort().join() // the server lists them in another order than news of them come in
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes these has changed the activities
  useEffect(() => {
    const isShown = activities.get().mine !== null
    const timer = setTimeout(load, 0, isShown) // once for all that comes together
    return () => clearTimeout(timer)
  }, [activities, load, activitiesVersion, friendsVersion, requests])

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

  const focused = useIsFocused()
  useEffect(() => {
    if (!socket || !focused) return
    const lookAt = (list: 'created' | 'joined') => (room: { room_id: Id }) => {
      if (activities.get().mine?.[list].some(({ id }) => id === room.room_id)) void load(true)
    }
    // the host, and whoever comes or goes, know it from the request
    const onMember = lookAt('joined')
    const onClosed = lookAt('created') // cancelled on another phone of the user
    const changes = ['group:member_joined', 'group:member_left', 'group:member_kicked'] as const
    for (const change of changes) socket.on(change, onMember)
    socket.on('chat_session_closed', onClosed)
    return () => {
      for (const change of changes) socket.off(change, onMember)
      socket.off('chat_session_closed', onClosed)
    }
  }, [socket, focused, activities, load])

  const { mine, at } = shown
  useEffect(() => {
    const waitMs = mine && nextNewsIn([...mine.created, ...mine.joined], at, Date.now())
    if (waitMs === null) return
    const timer = setTimeout(() => {
      invalidateRecentGets() // an answer of a few seconds ago knows nothing of it
      void load(true)
    }, waitMs)
    return () => clearTimeout(timer)
  }, [mine, at, load])

  return { activities, shown }
}
