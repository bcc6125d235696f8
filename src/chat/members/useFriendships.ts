import { useCallback, useEffect, useRef, useState } from 'react'
import { friendsApi } from '../../services/api'
import type { FriendshipState, Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { useComebacks } from '../../ui/comeback'
import { useRuns } from '../../ui/useRuns'

type Friendships = Readonly<Record<Id, FriendshipState>>

/** How the user stands with others, asked anew each time the list of them is shown. */
export function useFriendships(ids: readonly Id[], visible: boolean) {
  const { friendsVersion } = useRealtime()
  const [states, setStates] = useState<Friendships>({})
  /** Since the server was asked. */
  const changed = useRef<Record<Id, FriendshipState>>({})
  const begin = useRuns()
  const comeback = useComebacks()
  const asked = visible ? ids.join(',') : ''

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again after an answer, and when the app is back
  useEffect(() => {
    const isNewest = begin()
    changed.current = {}
    if (!asked) return
    friendsApi.status(asked.split(',')).then(
      ({ statuses }) => {
        if (isNewest()) setStates({ ...statuses, ...changed.current })
      },
      () => undefined, // the old ones stay
    )
  }, [begin, asked, comeback, friendsVersion])

  return {
    stateOf: (id: Id): FriendshipState => states[id] ?? 'none',
    change: useCallback((id: Id, state: FriendshipState) => {
      changed.current[id] = state
      setStates(now => ({ ...now, [id]: state }))
    }, []),
  }
}
