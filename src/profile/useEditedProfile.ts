import { useCallback, useState } from 'react'
import { useTranslation } from '../i18n/i18n'
import { profileApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { Child, UserProfile } from '../services/records/profile'
import { useFresh } from '../ui/useFresh'
import { useRuns } from '../ui/useRuns'
import {
  type ChildDraft,
  type ChildInput,
  childDraftsFromServer,
  childInputs,
  childInputsFromServer,
  sameChildren,
} from './family'
import { formOf, type ProfileForm, withEdits } from './profileChanges'

/** The stored profile and what the user makes of it. */
export interface EditedProfile {
  profile: UserProfile
  form: ProfileForm
}

export interface EditedChildren {
  rows: ChildDraft[]
  /** Null until they have been read: then nothing is known that could be changed. */
  stored: ChildInput[] | null
}

export function editedProfile(profile: UserProfile): EditedProfile {
  return { profile, form: formOf(profile) }
}

export function editedChildren(children: readonly Child[]): EditedChildren {
  return { rows: childDraftsFromServer(children), stored: childInputsFromServer(children) }
}

function areEdited({ rows, stored }: EditedChildren): boolean {
  const ages = childInputs(rows)
  return stored !== null && !(ages && sameChildren(ages, stored))
}

/** Read anew each time the screen opens or comes back, under what the user has changed. */
export function useEditedProfile() {
  const { t } = useTranslation()
  const [edited, setEdited] = useState<EditedProfile | null>(null)
  const [children, setChildren] = useState<EditedChildren>({ rows: [], stored: null })
  const [loadError, setLoadError] = useState<string | null>(null)
  const beginProfile = useRuns()
  const beginChildren = useRuns()

  const loadProfile = useCallback(async () => {
    const isNewest = beginProfile()
    try {
      const profile = await profileApi.me()
      if (!isNewest()) return
      setEdited(latest =>
        latest ? { profile, form: withEdits(latest.form, latest.profile, profile) } : editedProfile(profile),
      )
    } catch (error) {
      if (isNewest()) setLoadError(errorMessage(t, error))
    }
  }, [beginProfile, t])
  const loadChildren = useCallback(async () => {
    const isNewest = beginChildren()
    const reply = await profileApi.children().catch(() => null) // without them the rest can still be edited
    if (!reply || !isNewest()) return
    const read = editedChildren(reply.children)
    setChildren(latest => (areEdited(latest) ? { ...read, rows: latest.rows } : read))
  }, [beginChildren])
  const load = useCallback(() => Promise.all([loadProfile(), loadChildren()]), [loadProfile, loadChildren])
  useFresh(useCallback(() => void load(), [load]))

  return {
    edited,
    loadError,
    load,
    change(next: (latest: EditedProfile) => EditedProfile) {
      beginProfile() // a profile that is still on its way would undo it
      setEdited(latest => latest && next(latest))
    },
    children,
    changeChildren(next: (latest: EditedChildren) => EditedChildren) {
      beginChildren()
      setChildren(next)
    },
  }
}
