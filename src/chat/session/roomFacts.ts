import type { Translate } from '../../i18n/i18n'
import type { ChatMember, ChatRoom } from '../../services/records/chat'
import type { Id, Person } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'

/** What a chat is, as far as its room tells, and before that the request that led to it. */
export interface RoomFacts {
  /** Everybody but the user. */
  people: readonly (Person | ChatMember)[]
  isGroup: boolean
  isDirect: boolean
  isOwner: boolean
}

export function roomFacts(
  room: ChatRoom | null,
  request: JoinRequest | null,
  userId: Id,
  wasDirect: boolean,
): RoomFacts {
  const isOwner = room
    ? room.members.some(({ id, role }) => id === userId && role === 'owner')
    : request?.owner.id === userId
  const other = request && (request.owner.id === userId ? request.requester : request.owner)
  return {
    people: room ? room.members.filter(({ id }) => id !== userId) : other ? [other] : [],
    isGroup: (room?.max_participants ?? request?.max_participants ?? 2) > 2,
    isDirect: wasDirect || room?.kind === 'direct',
    isOwner,
  }
}

export function chatTitle(t: Translate, { people, isGroup }: RoomFacts, room: ChatRoom | null): string {
  const [first] = people
  if (!first) return t('chat.title')
  if (isGroup) return t('group.members', { count: room?.members.length ?? people.length + 1 })
  return first.display_name || t('nearby.anonymous')
}
