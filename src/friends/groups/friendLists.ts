import { friendsApi } from '../../services/api'
import { codeOf } from '../../services/client'
import { numberedRuns } from '../../services/numberedRuns'
import type { Id } from '../../services/records/common'
import type { Friend, FriendGroup, SharedFriendGroup } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { readFriendGroups } from './readFriendGroups'

export interface Lists {
  friends: readonly Friend[]
  groups: readonly FriendGroup[]
  /** Other people's, with the user in them. */
  shared: readonly SharedFriendGroup[]
}

/** One friend in one group: what the user wants, and what the server has. */
interface Membership {
  groupId: Id
  friendId: Id
  wanted: boolean
  told: boolean
}

function withMember(group: FriendGroup, friendId: Id, isMember: boolean): FriendGroup {
  const others = group.member_ids.filter(id => id !== friendId)
  if (isMember === group.member_ids.includes(friendId)) return group
  return { ...group, member_ids: isMember ? [...others, friendId] : others }
}

/**
 * The friends and groups of one screen. What the user changes lies over what the server has told until the server has
 * answered: it shows at once, a list that was asked for earlier doesn't undo it, and a refusal takes back nothing else.
 */
export function createFriendLists(failed: (error: unknown) => void) {
  const shown = createStore<Lists | null>(null)
  const isMine = sessionGuard()
  const begin = numberedRuns()
  let told: Lists | null = null
  /** Friends and groups that are being taken out. */
  const leaving = new Set<Id>()
  const memberships = new Map<string, Membership>()

  const show = () => shown.set(told && withChanges(told))
  const change = (part: (now: Lists) => Partial<Lists>) => {
    if (told) told = { ...told, ...part(told) }
    show()
  }

  function without(lists: Lists, gone: ReadonlySet<Id>): Lists {
    if (gone.size === 0) return lists
    const stays = ({ id }: { id: Id }) => !gone.has(id)
    return {
      friends: lists.friends.filter(stays),
      groups: lists.groups
        .filter(stays)
        .map(group => ({ ...group, member_ids: group.member_ids.filter(id => !gone.has(id)) })),
      shared: lists.shared.filter(stays),
    }
  }

  function withChanges(lists: Lists): Lists {
    const left = without(lists, leaving)
    const groups = left.groups.map(group =>
      [...memberships.values()]
        .filter(({ groupId }) => groupId === group.id)
        .reduce((now, { friendId, wanted }) => withMember(now, friendId, wanted), group),
    )
    return { ...left, groups }
  }

  async function load(): Promise<void> {
    const isNewest = begin()
    const [{ friends }, { groups, shared_with_me: shared = [] }] = await Promise.all([
      friendsApi.list(),
      readFriendGroups(),
    ])
    if (!isNewest() || !isMine()) return
    told = { friends, groups, shared }
    show()
  }

  /**
   * A list that is on its way may not know yet what the server has just done. After a failure it tells what came of the
   * call: the reply alone may have been lost.
   */
  function askAgain(): void {
    if (isMine()) void load().catch(() => undefined)
  }

  async function sendMembership(entry: Membership, tell: typeof failed): Promise<void> {
    const { groupId, friendId } = entry
    while (entry.wanted !== entry.told && isMine()) {
      const { wanted } = entry
      try {
        await (wanted ? friendsApi.addGroupMember : friendsApi.removeGroupMember)(groupId, friendId)
        entry.told = wanted
      } catch (error) {
        if (wanted && codeOf(error) === 'already_member') {
          entry.told = true
        } else {
          entry.wanted = entry.told
          if (isMine()) tell(error)
        }
      }
    }
  }

  return {
    use: shown.use,
    get: shown.get,
    load,
    askAgain,
    change,
    /** What a call has just answered. */
    learn(part: (now: Lists) => Partial<Lists>): void {
      change(part)
      askAgain()
    },

    /** What the user chose last is what counts in the end, however quickly they change their mind. */
    async setMember(groupId: Id, friendId: Id, isMember: boolean, tell = failed): Promise<void> {
      const key = `${groupId} ${friendId}`
      const running = memberships.get(key)
      const entry = running ?? { groupId, friendId, wanted: isMember, told: !isMember }
      entry.wanted = isMember
      memberships.set(key, entry)
      show()
      if (running) return
      await sendMembership(entry, tell)
      memberships.delete(key)
      change(({ groups }) => ({
        groups: groups.map(group => (group.id === groupId ? withMember(group, friendId, entry.told) : group)),
      }))
      askAgain()
    },

    /** Runs the call that ends a friendship, or a group. Answers whether it did. */
    async takeOut(id: Id, call: () => Promise<unknown>): Promise<boolean> {
      leaving.add(id)
      show()
      let isDone = true
      await call().catch(error => {
        isDone = false
        if (isMine()) failed(error)
      })
      if (isDone) change(now => without(now, new Set([id]))) // another one on the way out may yet stay
      leaving.delete(id)
      show()
      askAgain()
      return isDone
    },
  }
}

export type FriendLists = ReturnType<typeof createFriendLists>
