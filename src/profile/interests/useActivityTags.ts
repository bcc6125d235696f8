import { useCallback, useEffect, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import type { TagKind } from '../../services/records/profile'
import { useRuns } from '../../ui/useRuns'
import { loadInterests, saveInterests } from './interestLists'
import { type InterestTag, sameTags, tagsFromServer } from './tags'

/**
 * One list of the user's, edited on a copy. Without `load` it starts empty, and the first save replaces what the
 * server has.
 */
export function useActivityTags({ load = true, kind = 'activity' }: { load?: boolean; kind?: TagKind } = {}) {
  const { t } = useTranslation()
  const begin = useRuns()
  const [stored, setStored] = useState<InterestTag[] | null>(load ? null : [])
  const [tags, setTags] = useState<InterestTag[]>([])
  const [busy, setBusy] = useState(false)
  const [loadFailed, setLoadFailed] = useState(false)
  const [error, setError] = useState('')

  /** With `quietly` nobody has asked: until it works, everything stays as it is. */
  const retry = useCallback(
    async (quietly = false) => {
      const isNewest = begin()
      const clear = () => {
        setLoadFailed(false)
        setError('')
      }
      if (!quietly) clear()
      try {
        const list = tagsFromServer(await loadInterests(kind))
        if (!isNewest()) return
        clear()
        setStored(list)
        setTags(list)
      } catch (failure) {
        if (!isNewest()) return
        setLoadFailed(true)
        setError(errorMessage(t, failure))
      }
    },
    [begin, kind, t],
  )
  useEffect(() => {
    if (load) void retry()
  }, [load, retry])

  /** Whether it is stored. Why not is in `error`. */
  const save = async (list = tags): Promise<boolean> => {
    if (!stored) return false // it would replace a list that nobody has seen
    setBusy(true)
    setError('')
    try {
      const saved = tagsFromServer(await saveInterests(list, kind))
      setStored(saved)
      setTags(latest => (latest === list ? saved : latest)) // what has been picked meanwhile stays
      return true
    } catch (failure) {
      setError(errorMessage(t, failure))
      return false
    } finally {
      setBusy(false)
    }
  }

  return {
    tags,
    setTags,
    ready: stored !== null,
    loadFailed,
    retry,
    changed: stored !== null && !sameTags(tags, stored),
    busy,
    error,
    save,
  }
}
