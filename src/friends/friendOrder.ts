import type { LanguageCode } from '../i18n/i18n'
import type { Id, Iso } from '../services/records/common'
import type { Friend, FriendGroup } from '../services/records/friends'

export const FRIEND_SORTS = ['most_talked', 'alpha', 'recent'] as const
/** Each has one direction: the most, the first letter, the newest first. */
export type FriendSort = (typeof FRIEND_SORTS)[number]
export const DEFAULT_FRIEND_SORT: FriendSort = 'most_talked'

/** A use of a group, and a meetup with a member, count as so many messages. */
const USE_WEIGHT = 10
const MEETUP_WEIGHT = 3

/** Earlier versions stored a direction behind a colon. */
export function parseFriendSort(stored: string | null): FriendSort {
  const name = stored?.split(':')[0]
  return FRIEND_SORTS.find(sort => sort === name) ?? DEFAULT_FRIEND_SORT
}

/** Never, or unreadable: before any time. */
const timeOf = (at: Iso | null | undefined) => Date.parse(at ?? '') || Number.NEGATIVE_INFINITY
const newestFirst = (a: number, b: number) => (a === b ? 0 : b - a)
const nameOf = ({ display_name }: Pick<Friend, 'display_name'>) => display_name?.trim() ?? ''

const collators = new Map<LanguageCode, Intl.Collator>()
function collatorOf(language: LanguageCode): Intl.Collator {
  const collator =
    collators.get(language) ?? new Intl.Collator(language, { sensitivity: 'base', numeric: true })
  collators.set(language, collator)
  return collator
}

export function sortFriends(friends: readonly Friend[], sort: FriendSort, language: LanguageCode): Friend[] {
  const collator = collatorOf(language)
  const byName = (a: Friend, b: Friend) =>
    Number(!nameOf(a)) - Number(!nameOf(b)) ||
    collator.compare(nameOf(a), nameOf(b)) ||
    (a.id < b.id ? -1 : Number(a.id > b.id))
  const orders: Record<FriendSort, (a: Friend, b: Friend) => number> = {
    alpha: byName,
    recent: (a, b) => {
      const since = ({ friends_since, last_met_at }: Friend) => timeOf(friends_since ?? last_met_at)
      return newestFirst(since(a), since(b)) || byName(a, b)
    },
    most_talked: (a, b) =>
      (b.messages ?? 0) - (a.messages ?? 0) ||
      (b.meetups ?? 0) - (a.meetups ?? 0) ||
      newestFirst(timeOf(a.last_message_at), timeOf(b.last_message_at)) ||
      byName(a, b),
  }
  return [...friends].sort(orders[sort])
}

export function groupsByName(groups: readonly FriendGroup[], language: LanguageCode): FriendGroup[] {
  const collator = collatorOf(language)
  return [...groups].sort((a, b) => collator.compare(a.name, b.name))
}

/** The groups that the user cares about most come first. */
export function rankGroups(
  groups: readonly FriendGroup[],
  friends: readonly Friend[],
  language: LanguageCode,
): FriendGroup[] {
  const weights = new Map<Id, number>()
  for (const { id, messages = 0, meetups = 0 } of friends) weights.set(id, messages + MEETUP_WEIGHT * meetups)
  const scoreOf = ({ use_count = 0, member_ids }: FriendGroup) =>
    member_ids.reduce((sum, id) => sum + (weights.get(id) ?? 0), USE_WEIGHT * use_count)
  const collator = collatorOf(language)
  return groups
    .map(group => ({ group, score: scoreOf(group), used: timeOf(group.last_used_at) }))
    .sort(
      (a, b) =>
        b.score - a.score || newestFirst(a.used, b.used) || collator.compare(a.group.name, b.group.name),
    )
    .map(({ group }) => group)
}
