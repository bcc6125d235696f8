import { useCallback, useEffect } from 'react'
import { changeCachedSuggestions, withoutSuggestion } from '../../profile/contactSuggestions'
import { friendsApi } from '../../services/api'
import { createLoader } from '../../services/loader'
import type { ChatMessage } from '../../services/records/chat'
import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'
import { useRealtime } from '../../shell/realtime/realtime'
import { useFresh } from '../../ui/useFresh'

/** Null until the server was asked. */
const blocked = createStore<ReadonlySet<Id> | null>(null)
let hasAnswered = false

const loader = createLoader(async isCurrent => {
  const reply = await friendsApi.blocked().catch(() => null)
  if (!isCurrent()) return
  if (reply) {
    hasAnswered = true
    blocked.set(new Set(reply.blocked.map(({ id }) => id)))
  } else if (!blocked.get()) {
    blocked.set(new Set()) // nobody else's messages wait for this answer
  }
})

onSignOut(() => {
  loader.drop()
  hasAnswered = false
  blocked.reset()
})

/** The user has just blocked them. */
export function noteBlocked(id: Id): void {
  loader.outdate()
  const known = blocked.get()
  if (known) blocked.set(new Set([...known, id]))
  changeCachedSuggestions(list => withoutSuggestion(list, id).list)
}

/** Whom the user has blocked, for a screen that shows what several people write. Null: not known yet. */
export function useBlockedPeople(isWanted: boolean): ReadonlySet<Id> | null {
  const { connected } = useRealtime()
  useFresh(
    useCallback(() => {
      if (isWanted) void loader.load()
    }, [isWanted]),
  )
  useEffect(() => {
    if (!isWanted || !connected || hasAnswered) return
    blocked.reset() // without a connection nobody could be asked, and now the messages come at once
    void loader.load()
  }, [isWanted, connected])
  return blocked.use()
}

/** What is left to read for somebody who has blocked these people. Who comes and goes is told of everybody. */
export function withoutBlocked<Row extends Pick<ChatMessage, 'sender_id' | 'kind'>>(
  rows: readonly Row[],
  people: ReadonlySet<Id> | null,
): readonly Row[] {
  const isShown = ({ sender_id, kind }: Row) => kind === 'system' || !people?.has(sender_id)
  return rows.every(isShown) ? rows : rows.filter(isShown)
}
