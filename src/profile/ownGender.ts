import { useCallback } from 'react'
import { profileApi } from '../services/api'
import { numberedRuns } from '../services/numberedRuns'
import type { Gender, ProfilePatch, UserProfile } from '../services/records/profile'
import { onSignOut } from '../services/resets'
import { sessionGuard } from '../services/sessionGuard'
import { createStore } from '../services/store'
import { useFresh } from '../ui/useFresh'

/** Null: none is given; undefined: not read yet. */
const fetched = createStore<Gender | null | undefined>(undefined)
const begin = numberedRuns()
let isLoading = false

async function load(): Promise<void> {
  if (isLoading || fetched.get() !== undefined) return
  isLoading = true
  const isNewest = begin()
  const profile = await profileApi.me().catch(() => null) // the next look at a screen that asks tries again
  if (!isNewest()) return
  isLoading = false
  if (profile) fetched.set(profile.gender ?? null)
}

/** Null: the user has given none; undefined: it isn't known, and asked for again with each look at the screen. */
export function useOwnGender(): Gender | null | undefined {
  useFresh(useCallback(() => void load(), []))
  return fetched.use()
}

function resetOwnGender(): void {
  begin() // a profile that is on its way is an old one, or somebody else's
  isLoading = false
  fetched.reset()
}
onSignOut(resetOwnGender, 'ownGender')

/** Saves changes of the own profile. Screens that go by the gender follow once the server has it. */
export async function updateProfile(changes: ProfilePatch): Promise<UserProfile> {
  const isMine = sessionGuard()
  const profile = await profileApi.update(changes)
  if (changes.gender && isMine()) {
    resetOwnGender()
    fetched.set(profile.gender)
  }
  return profile
}
