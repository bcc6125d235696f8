import { useIsFocused } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { readFriendGroups } from '../friends/groups/readFriendGroups'
import { useGpsLifecycle } from '../location/gps/GpsLifecycleProvider'
import type { Point } from '../services/records/common'
import type { FriendGroup } from '../services/records/friends'
import { useActiveIntent } from '../shell/realtime/activeIntent'
import { useRealtime } from '../shell/realtime/realtime'
import { useFresh } from '../ui/useFresh'
import { useRefresh } from '../ui/useRefresh'
import { useScreenClock } from './days/useScreenClock'
import { createNearbyFeed } from './nearbyFeed'
import { isNearbyChangeRelevant, useNearbyWatch } from './nearbyWatch'
import { useOwnChanges } from './useOwnChanges'
import { keepGroup } from './wishes/wishRules'

const CLOCK_MS = 30_000
const NO_GROUPS: FriendGroup[] = []

/** The feed of the first tab, kept in step with the server while somebody looks at it. */
export function useNearbyFeed() {
  const { locate } = useGpsLifecycle()
  const { socket, refresh: refreshRequests, endedMeetup } = useRealtime()
  const { refresh: refreshOwn } = useActiveIntent()
  const isFocused = useIsFocused()
  const [feed] = useState(() => createNearbyFeed(locate))
  const state = feed.use()

  const loadAll = useCallback(
    (quietly = false) =>
      Promise.all([feed.load(quietly), refreshOwn().catch(() => undefined), refreshRequests()]),
    [feed, refreshOwn, refreshRequests],
  )
  useFresh(useCallback(quietly => void loadAll(quietly), [loadAll]))
  const { refreshing, onRefresh } = useRefresh(loadAll)

  const today = useScreenClock()

  const endedId = endedMeetup?.intent_id
  useEffect(() => {
    if (!endedId) return
    void feed.load(true)
    refreshOwn().catch(() => undefined)
  }, [feed, endedId, refreshOwn])

  useNearbyWatch(state.place?.coords, 'nearby')
  useEffect(() => {
    if (!socket || !isFocused) return
    const onChange = (changed: Partial<Point>) => {
      if (isNearbyChangeRelevant(feed.get().place?.coords, changed)) feed.refetchSoon()
    }
    socket.on('nearby:changed', onChange)
    return () => {
      socket.off('nearby:changed', onChange)
      feed.rest()
    }
  }, [feed, socket, isFocused])
  useOwnChanges(feed.refetchSoon)

  const [now, setNow] = useState(Date.now)
  useFresh(
    useCallback(() => {
      setNow(Date.now())
      const timer = setInterval(() => setNow(Date.now()), CLOCK_MS)
      return () => clearInterval(timer)
    }, []),
  )
  return {
    ...state,
    choose: feed.choose,
    load: feed.load,
    refetchSoon: feed.refetchSoon,
    refreshing,
    onRefresh,
    today,
    now,
    groups: useGroups(feed),
  }
}

function useGroups(feed: ReturnType<typeof createNearbyFeed>): FriendGroup[] {
  const [groups, setGroups] = useState(NO_GROUPS)
  useFresh(
    useCallback(() => {
      let isWanted = true
      readFriendGroups().then(
        reply => {
          if (!isWanted) return
          setGroups(reply.groups)
          const { friends } = feed.get()
          const isGroup = friends !== null && friends !== 'all'
          if (isGroup && !keepGroup(friends, reply.groups)) void feed.choose({ friends: 'all' }) // it was deleted
        },
        () => undefined, // the old groups are better than none
      )
      return () => {
        isWanted = false
      }
    }, [feed]),
  )
  return groups
}
