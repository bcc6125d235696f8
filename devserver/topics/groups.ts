/*
 * Keeps friend groups in one table, answers the calls that list, create, edit, share and adopt
 * them, and hands other topics a small object to look groups up. A call that names a group by id
 * first goes through seenBy or own, which refuse what the user may not see or change; the stored
 * group is edited last, so a refusal leaves the table as it was. New and adopted groups both pass
 * through create, where the name, the number of groups and the members are checked. toRecord
 * shapes a stored group for its owner.
 */
import { randomUUID } from 'node:crypto'
import type { Id, Iso } from '../../src/services/records/common'
import type { FriendGroup, SharedFriendGroup } from '../../src/services/records/friends'
import { id, is, list, read, text } from '../core/input.ts'
import { idOf, type User } from '../core/people.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

interface Group {
  id: Id
  owner: Id
  name: string
  /** Without the owner. */
  members: Id[]
  /**
   * Once this is 'internal', members see the group, can add friends of their own and can adopt a
   * copy; through the calls below nobody can then take out anybody but themselves.
   */
  sharing: FriendGroup['sharing']
  use_count: number
  last_used_at?: Iso
  /** Whose internal group it was made from. */
  copy_of?: Id
}

const MAX_GROUPS = 50

export function groups(world: World) {
  const { http, people, friends } = world
  const table = world.keep(new Map<Id, Group>())

  people.onRemove(user => {
    for (const group of table.values()) {
      if (group.owner === user.id) table.delete(group.id)
      else takeOut(group, user.id)
    }
  })

  /** A group without members goes. */
  function takeOut(group: Group, member: Id): void {
    group.members = group.members.filter(one => one !== member)
    if (group.members.length === 0) table.delete(group.id)
  }

  const toRecord = ({ owner: _, members, copy_of: __, ...group }: Group): FriendGroup => ({
    ...group,
    member_ids: members,
  })

  function seenBy(user: User, groupId: string | undefined): Group {
    const group = table.get(groupId ?? '')
    const isShared = group?.sharing === 'internal' && group.members.includes(user.id)
    // A stranger to the group gets the same answer as for an id that doesn't exist, so the reply
    // doesn't tell the two apart.
    if (!group || (group.owner !== user.id && !isShared)) refuse('friend_group_not_found')
    return group
  }
  function own(user: User, groupId: string | undefined): Group {
    const group = seenBy(user, groupId)
    if (group.owner !== user.id) refuse('not_allowed')
    return group
  }

  function create(user: Id, name: string, members: Id[], copy_of?: Id): Group {
    const mine = [...table.values()].filter(({ owner }) => owner === user)
    // Names are compared without case and just among the owner's own groups: 'Walkers' and
    // 'walkers' clash, while two people can each have one.
    if (mine.some(group => group.name.toLowerCase() === name.toLowerCase())) refuse('friend_group_exists')
    if (mine.length >= MAX_GROUPS) refuse('too_many_friend_groups')
    if (members.length === 0) refuse('group_min_members')
    const group: Group = {
      id: randomUUID(),
      owner: user,
      name,
      members: [...new Set(members)],
      sharing: 'private',
      use_count: 0,
      copy_of,
    }
    table.set(group.id, group)
    return group
  }

  function checkFriends(user: User, ids: Id[]): void {
    if (ids.includes(user.id)) refuse('cannot_add_self')
    if (!ids.every(one => friends.are(user.id, one))) refuse('friend_not_found')
  }

  http.signedIn('GET /friends/groups', ({ user }) => {
    const all = [...table.values()]
    // Friendship is looked up for the viewer: the members of somebody else's group needn't be the
    // viewer's friends.
    const named = (one: Id) => ({
      id: one,
      display_name: people.name(one),
      is_friend: friends.are(user.id, one),
    })
    // adopted is found by searching for a copy the viewer owns, so deleting that copy opens the
    // group to adoption again.
    return {
      groups: all.filter(({ owner }) => owner === user.id).map(toRecord),
      shared_with_me: all
        .filter(({ sharing, members }) => sharing === 'internal' && members.includes(user.id))
        .map(
          (group): SharedFriendGroup => ({
            id: group.id,
            name: group.name,
            owner: named(group.owner),
            members: group.members.map(named),
            adopted: all.some(({ owner, copy_of }) => owner === user.id && copy_of === group.id),
          }),
        ),
    }
  })
  http.signedIn('POST /friends/groups', ({ user, body }) => {
    const { name, member_ids } = read(body, { name: text(1, 60), member_ids: list(id) })
    checkFriends(user, member_ids)
    return toRecord(create(user.id, name, member_ids))
  })
  http.signedIn('DELETE /friends/groups/:id', ({ user, params }) => {
    table.delete(own(user, params.id).id)
  })
  http.signedIn('POST /friends/groups/:id/members', ({ user, params, body }) => {
    // seenBy and not own: members of an internal group may add people too. The newcomer has to be
    // a friend of whoever calls, not of the owner.
    const group = seenBy(user, params.id)
    const { friend_id } = read(body, { friend_id: id })
    if (friend_id === group.owner) refuse('cannot_add_self')
    checkFriends(user, [friend_id])
    if (group.members.includes(friend_id)) refuse('already_member')
    group.members.push(friend_id)
  })
  http.signedIn('PUT /friends/groups/:id/members', ({ user, params, body }) => {
    const group = own(user, params.id)
    const { friend_ids } = read(body, { friend_ids: list(id) })
    if (friend_ids.length === 0) refuse('group_min_members')
    const added = friend_ids.filter(one => !group.members.includes(one))
    checkFriends(user, added)
    // A shared group can grow here but not shrink: with members [a, b], the list [a, c] is refused
    // since b is missing, while [a, b, c] goes through if c is a friend.
    if (group.sharing === 'internal' && !group.members.every(one => friend_ids.includes(one))) {
      refuse('cannot_remove_shared_member')
    }
    group.members = [...new Set(friend_ids)]
  })
  http.signedIn('DELETE /friends/groups/:id/members/:memberId', ({ user, params }) => {
    const group = seenBy(user, params.id)
    const member = params.memberId!
    if (!group.members.includes(member)) refuse('member_not_found')
    if (member !== user.id && group.sharing === 'internal') refuse('cannot_remove_shared_member')
    // Members may take themselves out even as the last one, and takeOut then deletes the group; an
    // owner can't empty a group this way.
    if (member !== user.id && group.members.length === 1) refuse('group_min_members')
    takeOut(group, member)
  })
  http.signedIn('POST /friends/groups/:id/share', ({ user, params, body }) => {
    const group = own(user, params.id)
    read(body, { confirm: is('MAKE_GROUP_INTERNAL') })
    if (group.sharing === 'internal') refuse('friend_group_already_internal')
    group.sharing = 'internal'
    return toRecord(group)
  })
  http.signedIn('POST /friends/groups/:id/adopt', ({ user, params }) => {
    const group = seenBy(user, params.id)
    if (group.owner === user.id) refuse('not_allowed')
    if ([...table.values()].some(({ owner, copy_of }) => owner === user.id && copy_of === group.id)) {
      refuse('friend_group_already_adopted')
    }
    // The owner belongs in the copy as well. When ben adopts ann's group of ben, cat and dan,
    // others is [ann, cat, dan]; if dan is no friend of his, the copy gets ann and cat, and
    // not_friends is 1. With no friend among them create refuses, as a group needs a member.
    const others = [group.owner, ...group.members].filter(one => one !== user.id)
    const known = others.filter(one => friends.are(user.id, one))
    create(user.id, group.name, known, group.id)
    return { not_friends: others.length - known.length }
  })

  world.onSeed((seed, ids) => {
    const named = (name: string) => people.find(name).id
    for (const { key, owner, name, members, sharing = 'private' } of seed.groups ?? []) {
      const seeded: Group = {
        id: idOf(`group ${key}`),
        owner: named(owner),
        name,
        members: members.map(named),
        sharing,
        use_count: 0,
      }
      table.set(seeded.id, seeded)
      ids[key] = seeded.id
    }
  })

  return {
    members: (groupId: Id): Id[] => table.get(groupId)?.members ?? [],
    name: (groupId: Id) => table.get(groupId)?.name,
    /** Takes each out of the other's groups. */
    part(a: Id, b: Id): void {
      // Groups of third people stay as they are, even if both are in them.
      for (const group of table.values()) {
        if (group.owner === a) takeOut(group, b)
        else if (group.owner === b) takeOut(group, a)
      }
    },
    /** Nobody chooses an audience by a group of somebody else, shared or not. */
    checkOwn(user: Id, ids: Id[]): void {
      // An unknown id has no owner and is refused like somebody else's; an empty list passes.
      if (ids.some(one => table.get(one)?.owner !== user)) refuse('friend_group_not_found')
    },
    /** Counts that an activity was opened for it. */
    use(groupId: Id): void {
      const group = table.get(groupId)
      if (group) Object.assign(group, { use_count: group.use_count + 1, last_used_at: world.clock.iso() })
    },
  }
}

export type Groups = ReturnType<typeof groups>
