import { type SetStateAction, useCallback, useMemo, useState } from 'react'
import { translateIn, useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import type { TagKind } from '../../services/records/profile'
import { ACTIVITIES } from '../../ui/activityTypes'
import { showError } from '../../ui/popups'
import { useFresh } from '../../ui/useFresh'
import { useRuns } from '../../ui/useRuns'
import { loadInterests, saveInterests } from './interestLists'
import {
  type ActivityTitles,
  addTags,
  filterText,
  type InterestTag,
  sameTags,
  splitActivities,
  tagsFromServer,
  withTagEdits,
} from './tags'

/** People write their interests in either language, whatever the app speaks. */
function activityTitles(): ActivityTitles {
  const languages = [translateIn('he'), translateIn('en')]
  return ACTIVITIES.map(activity => ({
    activity,
    titles: languages.map(t => t(`activities.${activity}`)),
  }))
}

export type TagList = ReturnType<typeof useActivityTags>

/**
 * One list of the user's, edited on a copy: what another phone has changed meanwhile comes in below the user's edits.
 * Without `load` it starts empty, and the first save replaces what the server has.
 */
export function useActivityTags({ load = true, kind = 'activity' }: { load?: boolean; kind?: TagKind } = {}) {
  const { t } = useTranslation()
  const begin = useRuns()
  const [{ stored, tags }, setList] = useState<{ stored: InterestTag[] | null; tags: InterestTag[] }>({
    stored: load ? null : [],
    tags: [],
  })
  const [typed, setTyped] = useState('')
  const titles = useMemo(() => (kind === 'activity' ? activityTitles() : []), [kind])
  const [busy, setBusy] = useState(false)
  const [loadError, setLoadError] = useState('')

  const setTags = useCallback(
    (next: SetStateAction<InterestTag[]>) =>
      setList(latest => ({ ...latest, tags: typeof next === 'function' ? next(latest.tags) : next })),
    [],
  )

  /** With `quietly` nobody has asked: until it works, everything stays as it is. */
  const retry = useCallback(
    async (quietly = false) => {
      const isNewest = begin()
      if (!quietly) setLoadError('')
      try {
        const fresh = tagsFromServer(await loadInterests(kind))
        if (!isNewest()) return
        setLoadError('')
        setList(latest => ({ stored: fresh, tags: withTagEdits(latest.tags, latest.stored ?? [], fresh) }))
      } catch (failure) {
        if (isNewest()) setLoadError(errorMessage(t, failure))
      }
    },
    [begin, kind, t],
  )
  useFresh(
    useCallback(
      quietly => {
        if (load) void retry(quietly)
      },
      [load, retry],
    ),
  )

  const withText = (list: InterestTag[], text: string) => {
    const labels = splitActivities(filterText(text))
    return labels.length > 0 ? addTags(list, labels, titles) : list
  }
  const complete = withText(tags, typed)

  /** Whether it is stored. If not, the user has been told why. */
  const save = async (list = complete): Promise<boolean> => {
    if (!stored) return false // it would replace a list that nobody has seen
    setTags(list)
    if (list === complete) setTyped('')
    setBusy(true)
    try {
      const saved = tagsFromServer(await saveInterests(list, kind))
      begin() // a list that is on its way may still be the old one
      // what has been picked meanwhile stays
      setList(latest => ({ stored: saved, tags: latest.tags === list ? saved : latest.tags }))
      return true
    } catch (failure) {
      showError(errorMessage(t, failure))
      return false
    } finally {
      setBusy(false)
    }
  }

  return {
    kind,
    tags,
    setTags,
    /** Not yet added. */
    typed,
    setTyped,
    /** With what is typed: whoever saves means that too. */
    complete,
    /** "running, coffee and salsa" adds three. */
    add: (text: string) => setTags(latest => withText(latest, text)),
    ready: stored !== null,
    retry,
    changed: stored !== null && !sameTags(complete, stored),
    busy,
    /** A list that is here stays without a word when it can't be read again. */
    error: stored ? '' : loadError,
    save,
  }
}
