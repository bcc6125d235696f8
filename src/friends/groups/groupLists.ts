import type { IntentDraft } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import type { Friend, FriendGroup } from '../../services/records/friends'

/** Without those that have been deleted. */
export function keepExisting(ids: readonly Id[], groups: readonly Pick<FriendGroup, 'id'>[]): Id[] {
  return ids.filter(id => groups.some(group => group.id === id))
}

/** Who sees a new activity, as the server takes it: what is left out means everybody, or all friends. */
export function audienceFields({
  visibility,
  groupIds,
  allowNominations,
}: {
  visibility: 'public' | 'friends'
  groupIds: readonly Id[]
  allowNominations: boolean
}): Pick<IntentDraft, 'visibility' | 'visible_group_ids' | 'allow_nominations'> {
  if (visibility === 'public') return {}
  return {
    visibility,
    ...(groupIds.length > 0 && { visible_group_ids: [...new Set(groupIds)] }),
    ...(allowNominations && { allow_nominations: true }),
  }
}

/** Of a name that is typed, in code points. */
export const MAX_GROUP_NAME = 30

export function toggleId(ids: readonly Id[], id: Id): Id[] {
  return ids.includes(id) ? ids.filter(one => one !== id) : [...ids, id]
}

/** What pressing a friend does in a group. Nobody takes others out of a shared one, and none is left empty. */
export function chipAction(
  { sharing, member_ids }: Pick<FriendGroup, 'sharing' | 'member_ids'>,
  friendId: Id,
): 'add' | 'remove' | 'blocked_min' | 'blocked_shared' {
  if (!member_ids.includes(friendId)) return 'add'
  if (sharing === 'internal') return 'blocked_shared'
  return member_ids.length <= 1 ? 'blocked_min' : 'remove'
}

export function canCreateGroup(name: string, memberIds: readonly Id[]): boolean {
  return name.trim() !== '' && memberIds.length > 0
}

export function groupsMatching<T extends { name: string }>(groups: readonly T[], query: string): T[] {
  const wanted = query.trim().toLocaleLowerCase()
  return groups.filter(({ name }) => name.toLocaleLowerCase().includes(wanted))
}

/** With their names as they are searched, so that no key of a search has to make them anew. */
export interface SearchedFriend {
  friend: Friend
  name: string
}

export function searchable(friends: readonly Friend[]): SearchedFriend[] {
  return friends.map(friend => ({ friend, name: (friend.display_name ?? '').toLocaleLowerCase() }))
}

export function filterFriends(
  friends: readonly SearchedFriend[],
  groups: readonly FriendGroup[],
  query: string,
  groupId: Id | null,
): Friend[] {
  const wanted = query.trim().toLocaleLowerCase()
  const members = groupId && new Set(groups.find(({ id }) => id === groupId)?.member_ids)
  return friends
    .filter(({ friend, name }) => (!members || members.has(friend.id)) && name.includes(wanted))
    .map(({ friend }) => friend)
}
