import { useCallback, useEffect } from 'react'
import { rememberPicks } from '../../friends/tagging/pendingPicks'
import { changeCachedSuggestions, withoutSuggestion } from '../../profile/contactSuggestions'
import { friendsApi } from '../../services/api'
import { createLoader } from '../../services/loader'
import type { ChatMessage } from '../../services/records/chat'
import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'
import { useRealtime } from '../../shell/realtime/realtime'
import { useFresh } from '../../ui/useFresh'

/** Between two questions without an answer; each time it doubles. */
const RETRY = { firstMs: 1000, longestMs: 30_000 }
const NOBODY: ReadonlySet<Id> = new Set()

/** Null until the server has answered. */
const blocked = createStore<ReadonlySet<Id> | null>(null)

const loader = createLoader(async isCurrent => {
  const reply = await friendsApi.blocked().catch(() => null)
  if (reply && isCurrent()) blocked.set(new Set(reply.blocked.map(({ id }) => id)))
})

onSignOut(() => {
  loader.drop()
  blocked.reset()
})

/** The user has just blocked them. */
export function noteBlocked(id: Id): void {
  const known = blocked.get()
  if (known) {
    loader.outdate()
    blocked.set(new Set([...known, id]))
  } else {
    void loader.load() // with them alone, the others would be read
  }
  rememberPicks(id, [])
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
    if (!isWanted || !connected) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isHere = true
    const ask = async (pauseMs: number) => {
      if (!blocked.get()) await loader.load()
      if (isHere && !blocked.get()) timer = setTimeout(ask, pauseMs, Math.min(2 * pauseMs, RETRY.longestMs))
    }
    void ask(RETRY.firstMs)
    return () => {
      isHere = false
      clearTimeout(timer)
    }
  }, [isWanted, connected])
  const people = blocked.use()
  return connected ? people : (people ?? NOBODY) // nobody else's messages wait for an answer that can't come
}

/** What is left to read for somebody who has blocked these people. Who comes and goes is told of everybody. */
export function withoutBlocked<Row extends Pick<ChatMessage, 'sender_id' | 'kind'>>(
  rows: readonly Row[],
  people: ReadonlySet<Id> | null,
): readonly Row[] {
  const isShown = ({ sender_id, kind }: Row) => kind === 'system' || !people?.has(sender_id)
  return rows.every(isShown) ? rows : rows.filter(isShown)
}
