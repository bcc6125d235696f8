import { useEffect, useState } from 'react'
import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'
import type { Id } from '../services/records/common'

const today = () => new Date().toDateString()

/** What the user has put away: it comes back tomorrow at the earliest, however often the app ends until then. */
export function useHiddenToday(key: string) {
  const [hidden, setHidden] = useState<ReadonlySet<Id>>(new Set())
  useEffect(() => {
    storage.get(key).then(
      text => {
        const { day, ids } = Object(parseJson(text))
        if (day === today() && Array.isArray(ids)) setHidden(now => new Set([...ids, ...now]))
      },
      () => undefined, // then it is there once more
    )
  }, [key])

  function hide(id: Id): void {
    const ids = [...hidden, id]
    setHidden(new Set(ids))
    storage.set(key, JSON.stringify({ day: today(), ids })).catch(() => undefined)
  }
  return [hidden, hide] as const
}
