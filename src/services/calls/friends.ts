import { type ChangeOptions, codeOf, request, tellChange } from '../client'
import { path } from '../path'
import type { FriendshipState, Id, Person } from '../records/common'
import type {
  BumpBody,
  ContactMatch,
  Friend,
  FriendCard,
  FriendGroup,
  FriendQr,
  HandshakeSession,
  NearbyBody,
  NearbyPerson,
  PeopleSuggestion,
  SharedFriendGroup,
} from '../records/friends'
import type { PhoneStatus } from '../records/profile'
import { sessionGuard } from '../sessionGuard'

/** Not given for one step of several: whoever takes them tells it once, in the end. */
const TOLD: Pick<ChangeOptions, 'changes'> = { changes: 'friends' }

export const friendsApi = {
  // Groups

  groups: () =>
    request<{ groups: FriendGroup[]; shared_with_me?: SharedFriendGroup[] }>('/api/v1/friends/groups'),

  createGroup: async (name: string, memberIds: Id[], told = TOLD): Promise<FriendGroup> => {
    const isMine = sessionGuard()
    try {
      return await request('/api/v1/friends/groups', {
        method: 'POST',
        body: { name, member_ids: memberIds },
        repeats: true,
        ...told,
      })
    } catch (error) {
      if (codeOf(error) !== 'friend_group_exists' || !isMine()) throw error
      const { groups } = await friendsApi.groups()
      const isIt = ({ name: given, member_ids }: FriendGroup) =>
        given === name && [...member_ids].sort().join() === [...memberIds].sort().join()
      const made = groups.find(isIt) // and its reply was lost
      if (!made) throw error
      return made
    }
  },

  addGroupMember: (groupId: Id, friendId: Id, told = TOLD) =>
    request<null>(path`/api/v1/friends/groups/${groupId}/members`, {
      method: 'POST',
      body: { friend_id: friendId },
      repeats: true,
      ...told,
    }),

  /** With the user's own id: leaves a group that somebody shares. */
  removeGroupMember: (groupId: Id, memberId: Id, told = TOLD) =>
    request<null>(path`/api/v1/friends/groups/${groupId}/members/${memberId}`, {
      method: 'DELETE',
      repeats: ['member_not_found', 'friend_group_not_found'], // whoever has left it doesn't see it
      ...told,
    }),

  deleteGroup: (groupId: Id) =>
    request<null>(path`/api/v1/friends/groups/${groupId}`, {
      method: 'DELETE',
      changes: 'friends',
      repeats: ['friend_group_not_found'],
    }),

  /** For good: its members see the group from then on. Gives the fields that changed. */
  shareGroup: (groupId: Id) =>
    request<Partial<FriendGroup> | null>(path`/api/v1/friends/groups/${groupId}/share`, {
      method: 'POST',
      body: { confirm: 'MAKE_GROUP_INTERNAL' },
      repeats: ['friend_group_already_internal'],
    }),

  /** `not_friends`: how many members the copy leaves out. */
  adoptGroup: async (groupId: Id) => {
    const reply = await request<{ not_friends: number } | null>(
      path`/api/v1/friends/groups/${groupId}/adopt`,
      { method: 'POST', repeats: ['friend_group_already_adopted'] },
    )
    return reply ?? { not_friends: 0 } // the number was lost; the group itself shows who is in it
  },

  // Friends and requests

  list: () => request<{ friends: Friend[] }>('/api/v1/friends'),

  /** Of the people who ask the user. */
  requests: () => request<{ requests: Person[] }>('/api/v1/friends/requests'),

  /** Asks, or accepts when the other one has asked. */
  signal: async (userId: Id) => {
    let hasChanged = true // a lost reply may have been to a yes
    try {
      const reply = await request<{ status: FriendshipState }>(path`/api/v1/friends/${userId}/signal`, {
        method: 'POST',
        repeats: true,
      })
      hasChanged = reply.status === 'friends' // whoever is only asked stays among the suggestions that are shown
      return reply
    } finally {
      if (hasChanged) tellChange('friends')
    }
  },

  unsignal: (userId: Id) =>
    request<{ status: FriendshipState }>(path`/api/v1/friends/${userId}/signal`, {
      method: 'DELETE',
      changes: 'friends',
      repeats: true,
    }),

  decline: (userId: Id) =>
    request<null>(path`/api/v1/friends/${userId}/decline`, { method: 'POST', repeats: true }),

  remove: (friendId: Id) =>
    request<null>(path`/api/v1/friends/${friendId}`, {
      method: 'DELETE',
      changes: 'friends',
      repeats: ['friend_not_found'],
    }),

  block: (userId: Id) =>
    request<null>(path`/api/v1/friends/${userId}/block`, {
      method: 'POST',
      changes: 'friends',
      repeats: true,
    }),

  unblock: (userId: Id) =>
    request<null>(path`/api/v1/friends/${userId}/block`, {
      method: 'DELETE',
      changes: 'friends',
      repeats: true,
    }),

  blocked: () => request<{ blocked: Person[] }>('/api/v1/friends/blocked'),

  card: (userId: Id) => request<FriendCard>(path`/api/v1/friends/${userId}/card`),

  status: (userIds: Id[]) =>
    request<{ statuses: Record<Id, FriendshipState> }>('/api/v1/friends/status', {
      query: { ids: userIds.join(',') },
    }),

  // Connecting

  qr: () => request<FriendQr>('/api/v1/friends/qr'),

  scanQr: (code: string) => request<null>('/api/v1/friends/qr/scan', { method: 'POST', body: { code } }),

  nearby: (fix: NearbyBody) =>
    request<{ people: NearbyPerson[] }>('/api/v1/friends/nearby', { method: 'POST', body: fix }),

  nearbyTap: (personId: Id) =>
    request<{ matched: boolean }>(path`/api/v1/friends/nearby/${personId}/tap`, { method: 'POST', body: {} }),

  nearbyLeave: () => request<null>('/api/v1/friends/nearby', { method: 'DELETE' }),

  // Phone and contacts

  phone: () => request<PhoneStatus>('/api/v1/friends/phone'),

  /** May ask for a step-up code. */
  verifyPhone: (idToken: string) =>
    request<null>('/api/v1/friends/phone', { method: 'POST', body: { id_token: idToken }, repeats: true }),

  contactSuggestions: () => request<{ matches: ContactMatch[] }>('/api/v1/friends/contact-suggestions'),

  /** Those that the user has uploaded. */
  deleteContacts: () => request<null>('/api/v1/friends/contacts', { method: 'DELETE', repeats: true }),

  dismissSuggestion: (userId: Id) =>
    request<null>(path`/api/v1/friends/suggestions/${userId}/dismiss`, { method: 'POST', repeats: true }),

  undoDismiss: (userId: Id) =>
    request<null>(path`/api/v1/friends/suggestions/${userId}/dismiss`, { method: 'DELETE', repeats: true }),

  peopleYouMayKnow: () => request<{ people: PeopleSuggestion[] }>('/api/v1/friends/people-you-may-know'),
}

/** Phones that are bumped together connect their owners. */
export const handshakeApi = {
  bump: (bump: BumpBody) =>
    request<{ matched?: HandshakeSession | null }>('/api/v1/handshake/bump', { method: 'POST', body: bump }),

  get: (sessionId: string) => request<HandshakeSession>(path`/api/v1/handshake/${sessionId}`),

  confirm: (sessionId: string, pin?: string) =>
    request<HandshakeSession>(path`/api/v1/handshake/${sessionId}/confirm`, {
      method: 'POST',
      body: pin ? { pin } : {},
      repeats: true,
    }),

  cancel: (sessionId: string) =>
    request<null>(path`/api/v1/handshake/${sessionId}/cancel`, { method: 'POST', body: {} }),

  commit: (sessionId: string) =>
    request<{ handshake: HandshakeSession; friends: Person[] }>(path`/api/v1/handshake/${sessionId}/commit`, {
      method: 'POST',
      body: {},
      changes: 'friends',
    }),
}

export const contactsApi = {
  /** SHA-256 hashes; they replace those of the last time. */
  sync: (hashes: { phone_hashes: string[]; email_hashes: string[] }) =>
    request<{ matches: ContactMatch[] }>('/api/v1/contacts/sync', { method: 'POST', body: hashes }),
}
