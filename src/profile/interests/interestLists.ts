import { profileApi } from '../../services/api'
import { sessionEnded } from '../../services/client'
import type { Interest, TagKind } from '../../services/records/profile'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'

/** The latest save of each list, which may still be on its way. */
const saves = new Map<TagKind, Promise<unknown>>()
onSignOut(() => saves.clear())

/**
 * The stored list, never as it was before a save: every save sends the whole list, so one that starts from an old
 * list would delete on the server what has been added since.
 */
export async function loadInterests(kind: TagKind): Promise<Interest[]> {
  const isMine = sessionGuard()
  for (;;) {
    const save = saves.get(kind)
    await save
    if (!isMine()) throw sessionEnded()
    const { interests } = await profileApi.interests(kind)
    if (saves.get(kind) === save) return interests
  }
}

/** Replaces the whole list and gives it as stored. Saves of one list reach the server one after the other. */
export async function saveInterests(
  tags: readonly Omit<Interest, 'id'>[],
  kind: TagKind,
): Promise<Interest[]> {
  const isMine = sessionGuard()
  const earlier = saves.get(kind)
  const save = (async () => {
    await earlier
    if (!isMine()) throw sessionEnded()
    return profileApi.saveInterests([...tags], kind)
  })()
  saves.set(
    kind,
    save.catch(() => undefined), // its own caller hears of it
  )
  const { interests } = await save
  return interests
}
