import { useState } from 'react'
import { changeCachedSuggestions, notFriends, withoutSuggestion } from '../../profile/contactSuggestions'
import type { FriendshipState, Id } from '../../services/records/common'
import type { ContactMatch } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'

/**
 * What the user does with people who are suggested. The same person may stand among the contacts and among people whom
 * friends know, so it counts for both lists, also for one that is still on its way.
 */
export function useSuggested(friendIds: ReadonlySet<Id>) {
  const [isMine] = useState(sessionGuard)
  const [gone, setGone] = useState<ReadonlySet<Id>>(new Set())
  const [friendships, setFriendships] = useState<ReadonlyMap<Id, FriendshipState>>(new Map())

  const hide = (id: Id) => setGone(now => new Set([...now, id]))
  const bringBack = (id: Id) => setGone(now => new Set([...now].filter(one => one !== id)))
  return {
    hide,
    bringBack,

    /** Those of a list who are still to be shown, as they stand to the user now. */
    present<Item extends ContactMatch>(list: readonly Item[]): Item[] {
      const known = list.map(one => ({ ...one, friendship: friendships.get(one.id) ?? one.friendship }))
      return notFriends(known, new Set([...friendIds, ...gone]))
    },

    become(id: Id, friendship: FriendshipState): void {
      setFriendships(now => new Map([...now, [id, friendship]]))
      if (!isMine()) return
      changeCachedSuggestions(now => now.map(one => (one.id === id ? { ...one, friendship } : one)))
    },

    /** Gone for as long as `call` runs, and for good when it succeeds. */
    async takeOut(id: Id, call: () => Promise<unknown>): Promise<void> {
      hide(id)
      try {
        await call()
      } catch (error) {
        bringBack(id)
        throw error
      }
      if (isMine()) changeCachedSuggestions(now => withoutSuggestion(now, id).list) // it outlives this window
    },
  }
}

export type Suggested = ReturnType<typeof useSuggested>
