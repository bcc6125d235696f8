import type { ContactMatch } from '../services/records/friends'
import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'

/** Null: the contacts have not been searched since the sign-in; an empty list: nobody was found. */
const suggestions = createStore<ContactMatch[] | null>(null)

export const getCachedSuggestions = suggestions.get
export const setCachedSuggestions = suggestions.set
export const useCachedSuggestions = suggestions.use
const resetContactSuggestions = suggestions.reset
onSignOut(resetContactSuggestions, 'contactSuggestions')

/** Nothing while there is no list. */
export function changeCachedSuggestions(change: (list: readonly ContactMatch[]) => ContactMatch[]): void {
  const list = suggestions.get()
  if (list) suggestions.set(change(list))
}

/** What `withoutSuggestion` took out, so that it can be put back. */
export interface RemovedSuggestion<T> {
  item: T
  index: number
}

export function notFriends<T extends ContactMatch>(list: readonly T[], hidden: ReadonlySet<string>): T[] {
  return list.filter(({ id, friendship }) => !hidden.has(id) && friendship !== 'friends')
}

export function withoutSuggestion<T extends { id: string }>(
  list: readonly T[],
  id: string,
): { list: T[]; removed: RemovedSuggestion<T> | null } {
  const index = list.findIndex(item => item.id === id)
  const item = list[index]
  return { list: list.filter((_, i) => i !== index), removed: item ? { item, index } : null }
}

/** At its old place, unless it has come back by itself. */
export function restoreSuggestion<T extends { id: string }>(
  list: readonly T[],
  { item, index }: RemovedSuggestion<T>,
): T[] {
  if (list.some(({ id }) => id === item.id)) return [...list]
  return [...list.slice(0, index), item, ...list.slice(index)]
}
