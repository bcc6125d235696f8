import { storage } from '../platform/storage'
import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'
import { DEFAULT_FRIEND_SORT, type FriendSort, parseFriendSort } from './friendOrder'

const STORAGE_KEY = 'mevra.friendsSort'

/** Null: not read yet. */
const chosen = createStore<FriendSort | null>(null)
onSignOut(chosen.reset)

export async function loadFriendSort(): Promise<void> {
  if (chosen.get()) return
  const stored = await storage.get(STORAGE_KEY).catch(() => null)
  if (!chosen.get()) chosen.set(parseFriendSort(stored)) // what was chosen meanwhile is newer
}

export function setFriendSort(sort: FriendSort): void {
  chosen.set(sort)
  storage.set(STORAGE_KEY, sort).catch(() => undefined) // it holds for this run
}

export function useFriendSort(): FriendSort {
  return chosen.use() ?? DEFAULT_FRIEND_SORT
}
