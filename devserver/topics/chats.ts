/*
 * Keeps the messages of the rooms in memory and decides who may see, write and change them. A room
 * is a chat of two friends or belongs to the activity whose id it shares; who is in it is worked
 * out afresh at each question, so nothing has to be updated when a room closes. A text from a
 * socket is checked, added to the room's list, sent to the room and announced to single members.
 * What a user has read, hidden, muted or cleared lies in a record for that room and user, through
 * which the shared list is filtered. Other topics work through the returned object.
 */
import { randomUUID } from 'node:crypto'
import type {
  ChatMessage,
  ChatMuteState,
  ChatReceipt,
  ChatRoom,
  DirectChat,
  Retention,
} from '../../src/services/records/chat'
import type { Id, Iso } from '../../src/services/records/common'
import { id, moment, oneOf, optional, read, text } from '../core/input.ts'
import { idOf, type User } from '../core/people.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import type { Activity } from './activities'

/** How long a room stays open after its activity. */
export const ROOM_MS = 12 * 3_600_000
const PAGE = 50
const EDIT_MS = 15 * 60_000
const DELETE_MS = 60 * 60_000
const TEXT_MAX = 1000
const REACTIONS = ['👍', '❤️', '😂', '😮', '😢', '🔥', '🎉', '🙏']
/**
 * One such mark at the start of a text doesn't count towards its length, which is why input is
 * read with a limit of TEXT_MAX + 1: a mark and 1000 letters pass, 1001 letters don't.
 */
const DIRECTION_MARK = /^[\u200e\u200f\u061c]/
const HOUR_MS = 3_600_000
/**
 * The keys are also the values that the settings accept. Infinity must not reach a Date, so add
 * turns it into null.
 */
const RETENTION_MS: Record<Retention, number> = {
  '1_min': 60_000,
  '5_min': 300_000,
  '1_hour': HOUR_MS,
  '12_hours': 12 * HOUR_MS,
  '24_hours': 24 * HOUR_MS,
  '1_week': 168 * HOUR_MS,
  unlimited: Infinity,
}

/** What one member did with a room. */
interface Place {
  read_up_to: Iso | null
  delivered_up_to: Iso | null
  hidden: boolean
  /** What is older the user has deleted for themself. */
  cleared_up_to: Iso
  /**
   * Null while muted means without end.
   */
  muted_until: Iso | null
  muted: boolean
  /** Messages that the user has deleted for themself. */
  removed: Set<Id>
}

/**
 * The client id is kept to recognise repeats and is taken off before a message goes out.
 */
type Stored = ChatMessage & { client_id?: string }
/** What a member sends; the rest is the server's. */
type Content = Pick<ChatMessage, 'media' | 'voice'> & { body: string }

export function chats(world: World) {
  const { http, people, clock, sockets, activities, friends, preferences } = world
  const messages = world.keep(new Map<Id, Stored[]>())
  // The two users of each friends' chat that was ever opened; entries stay when the friendship
  // ends.
  const directs = world.keep(new Map<Id, [Id, Id]>())
  const retentions = world.keep(new Map<Id, Retention>())
  const seats = world.keep(new Map<string, Place>())

  /** Only two are left in it who want nothing of each other. */
  function isDeserted(activity: Activity): boolean {
    // Needs exactly two people: one alone or three together are never deserted, whoever is apart.
    const [one, other, ...others] = activities.everyone(activity)
    return !!one && !!other && others.length === 0 && friends.apart(one, other)
  }

  // Sorted first, so both friends arrive at the same id whoever asks.
  const directId = (a: Id, b: Id) => idOf(`chat ${[a, b].sort().join(' ')}`)

  // Creates the record at first use and gives the kept object itself, so callers change it by
  // writing to its fields. The empty cleared_up_to sorts before any ISO time and so hides nothing.
  function place(room: Id, user: Id): Place {
    const key = `${room} ${user}`
    const kept = seats.get(key) ?? {
      read_up_to: null,
      delivered_up_to: null,
      hidden: false,
      cleared_up_to: '',
      muted_until: null,
      muted: false,
      removed: new Set<Id>(),
    }
    seats.set(key, kept)
    return kept
  }

  /** Who is in a room; nobody once it is closed. */
  function members(room: Id): Id[] {
    const pair = directs.get(room)
    // Once the friendship ends the room has nobody in it, but its messages stay.
    if (pair) return friends.are(...pair) ? pair : []
    const activity = activities.get(room)
    // An activity that expires at 20:00 has its room until 08:00; at 08:00 sharp it is already
    // closed.
    if (!activity || activity.cancelled || activity.expires_at + ROOM_MS <= clock.now()) return []
    return isDeserted(activity) ? [] : activities.everyone(activity)
  }
  function check(room: Id, user: User): void {
    if (!members(room).includes(user.id)) refuse('room_not_found')
  }

  // The room's list as one user sees it, oldest first. Expired, cleared and removed messages are
  // only passed over and stay in the store. It gives the stored objects themselves, which find
  // relies on.
  function visible(room: Id, user: Id): ChatMessage[] {
    const now = clock.iso()
    const { cleared_up_to, removed } = place(room, user)
    return (messages.get(room) ?? []).filter(
      one =>
        one.created_at > cleared_up_to && !removed.has(one.id) && (!one.expires_at || one.expires_at > now),
    )
  }

  function add(
    room: Id,
    message: Pick<ChatMessage, 'sender_id' | 'body'> & Partial<ChatMessage>,
    client_id?: string,
  ) {
    const list = messages.get(room) ?? []
    messages.set(room, list)
    // their times are the order of the messages, so no two may be the same
    const last = list.at(-1)?.created_at
    // With the last message at 12:00:00.000 and the clock no further, the new one gets
    // 12:00:00.001. A time given by the caller is taken as it is, so such messages must be added
    // in order.
    const at =
      message.created_at ?? new Date(Math.max(clock.now(), last ? Date.parse(last) + 1 : 0)).toISOString()
    // Fixed when the message is written: a later change of the setting leaves older messages as
    // they are. With 5_min, a message of 12:00 expires at 12:05.
    const lasts = RETENTION_MS[retentions.get(room) ?? 'unlimited']
    const added = {
      id: randomUUID(),
      room_id: room,
      edited_at: null,
      deleted_at: null,
      expires_at: lasts === Infinity ? null : new Date(Date.parse(at) + lasts).toISOString(),
      ...message,
      created_at: at,
    }
    // The store gets a copy, so changing the object returned here would not change the message.
    list.push({ ...added, client_id })
    return added
  }

  function shown(message: Stored): ChatMessage {
    const { client_id: _, ...rest } = message
    return rest
  }

  /** A repeat, known by its client id, gives what is there already. */
  function say(room: Id, sender: User, content: Content, client_id: string): ChatMessage {
    // The sender counts too, since two users may pick the same client id. A repeat reaches nobody
    // a second time and gives the message as it is now, edits included.
    const earlier = messages
      .get(room)
      ?.find(one => one.client_id === client_id && one.sender_id === sender.id)
    if (earlier) return shown(earlier)
    const { body } = content
    const message = add(room, { sender_id: sender.id, ...content }, client_id)
    sockets.toRoom(room, 'chat:message', message)
    for (const member of members(room)) {
      if (friends.apart(sender.id, member)) continue // nothing tells one of them that the other has written
      place(room, member).hidden = false
      // Skipped only after the line above, so a room that the sender had hidden can come back for
      // them too.
      if (member === sender.id) continue
      const { muted, muted_until } = place(room, member)
      // A mute whose end has passed no longer silences, though nothing has reset the flag.
      sockets.toUser(member, 'chat:notify', {
        room_id: room,
        message_id: message.id,
        sender_name: people.name(sender.id),
        body,
        silent: (muted && (!muted_until || muted_until > clock.iso())) || preferences.wantsSilence(member),
      })
    }
    return message
  }

  function checkLength(body: string): void {
    // Spreading counts code points rather than UTF-16 units, so 👍 is one and not two.
    if ([...body.replace(DIRECTION_MARK, '')].length > TEXT_MAX) refuse('validation_error')
  }

  /** Everybody who has the past of a room, also once it is closed. */
  function readers(room: Id): Id[] {
    const activity = activities.get(room)
    return directs.get(room) ?? (activity ? activities.everyone(activity) : [])
  }

  /** Who turned receipts off neither shows nor sees them. */
  function receipt(room: Id, user: Id, viewer: Id): ChatReceipt {
    const { read_up_to, delivered_up_to } = place(room, user)
    // One of the two turning them off is enough to hide the reading time. The time of delivery is
    // given in any case.
    const isShown = [user, viewer].every(one => preferences.privacy(one).read_receipts)
    return { user_id: user, read_at: isShown ? read_up_to : null, delivered_at: delivered_up_to }
  }

  const chats = {
    /** Null once it is closed. */
    room(room: Id): ChatRoom | null {
      const pair = directs.get(room)
      const activity = activities.get(room)
      const everyone = members(room)
      if (everyone.length === 0) return null
      // In a friends' chat, which has no host, the owner is the first of the stored pair.
      return {
        members: everyone.map(one => ({
          ...people.person(one),
          role: one === (activity?.host ?? everyone[0]) ? 'owner' : 'member',
        })),
        max_participants: activity?.max_participants ?? 2,
        ...(pair && { kind: 'direct' }),
        message_retention: retentions.get(room) ?? 'unlimited',
        ...(activity && {
          expires_at: new Date(activity.expires_at + ROOM_MS).toISOString(),
          activity_type: activity.activity_type,
        }),
      }
    },

    // Goes past say on purpose of its kind: no notice is sent, hidden rooms stay hidden, and
    // unread passes over system lines.
    addLine(room: Id, user: Id, system_event: NonNullable<ChatMessage['system_event']>): void {
      const line = add(room, { sender_id: user, body: people.name(user), kind: 'system', system_event })
      sockets.toRoom(room, 'chat:message', line)
    },

    unread(room: Id, user: Id): number {
      const { read_up_to, hidden } = place(room, user)
      if (hidden) return 0
      // Counts what others wrote after the last receipt; null there becomes an empty string,
      // before every time. Messages of somebody the user is apart from don't count.
      return visible(room, user).filter(
        one =>
          one.kind !== 'system' &&
          one.sender_id !== user &&
          !friends.apart(one.sender_id, user) &&
          one.created_at > (read_up_to ?? ''),
      ).length
    },

    exchanged(a: Id, b: Id): { messages: number; last_message_at?: Iso } {
      // Seen from the first user's side, so what they have cleared or removed is missing from the
      // number.
      const list = visible(directId(a, b), a)
      const last = list.at(-1)?.created_at
      return { messages: list.length, ...(last && { last_message_at: last }) }
    },

    check,
    say,

    /** A message that the user can see. */
    find(message: Id, user: Id): Stored {
      // Searches room after room, since a message id doesn't tell its room. It asks readers and
      // not members, so messages in closed rooms are found too. An unknown id and one the user may
      // not see get the same refusal.
      for (const room of messages.keys()) {
        const found = readers(room).includes(user) && visible(room, user).find(one => one.id === message)
        if (found) return found
      }
      return refuse('message_not_found')
    },
    /** One of the user's own that may still be changed. */
    findOwn(message: Id, user: Id): Stored {
      const found = chats.find(message, user)
      if (found.sender_id !== user || found.kind === 'system') refuse('not_sender')
      if (found.deleted_at) refuse('message_deleted')
      // Exactly 15 minutes after sending still passes.
      if (clock.now() - Date.parse(found.created_at) > EDIT_MS) refuse('edit_window_closed')
      return found
    },
    /** Gives the changed fields, which everybody in the room is told. */
    change(message: Stored, part: Partial<ChatMessage>): Partial<ChatMessage> {
      // Writes into the object it is given, so that must be the stored one from find or findOwn;
      // the copy that say returns would leave the list unchanged.
      Object.assign(message, part)
      sockets.toRoom(message.room_id, 'chat:message_updated', {
        room_id: message.room_id,
        id: message.id,
        ...part,
      })
      return part
    },

    /** Friends no more: their chat is over for both. */
    part(a: Id, b: Id): void {
      const room = directId(a, b)
      if (directs.has(room)) chats.close(room, [a, b])
    },
    close(room: Id, everyone: Id[]): void {
      // Addressed to the users rather than the room, so it also reaches those whose sockets never
      // joined.
      sockets.toUsers(everyone, 'chat_session_closed', { room_id: room })
      for (const one of everyone) sockets.leave(one, room)
    },
    /** After each change of who is in it, and of who wants something of whom. */
    closeDeserted(activity: Activity): void {
      // Members already gives nobody for such a room; this tells the two and takes their sockets
      // out.
      if (isDeserted(activity)) chats.close(activity.id, activities.everyone(activity))
    },
    planClosing(activity: Activity): void {
      // The end is remembered to recognise a plan that is out of date. If it moves from 20:00 to
      // 21:00, the call at 08:00 finds another end and does nothing, so each new end needs a plan
      // of its own.
      const end = activity.expires_at
      clock.at(end + ROOM_MS, () => {
        if (activity.expires_at !== end || activity.cancelled) return
        chats.close(activity.id, activities.everyone(activity))
      })
    },
  }

  const rooms = (user: Id): Id[] =>
    [...directs.keys(), ...activities.all().map(one => one.id)].filter(room => members(room).includes(user))

  http.signedIn('GET /chats/unread', ({ user }) => ({
    room_ids: rooms(user.id).filter(room => chats.unread(room, user.id) > 0),
  }))
  http.signedIn('GET /chats/hidden', ({ user }) => {
    // Deserted rooms have no members and so never appear in rooms; they are gathered from the
    // activities instead.
    const deserted = activities.all().filter(one => activities.isIn(one, user.id) && isDeserted(one))
    const hidden = rooms(user.id).filter(room => place(room, user.id).hidden)
    return { rooms: [...hidden, ...deserted.map(({ id }) => id)].map(room_id => ({ room_id })) }
  })

  http.signedIn('GET /dms', ({ user }) => {
    const list = [...directs]
      .filter(([room]) => members(room).includes(user.id) && !place(room, user.id).hidden)
      .map(([room, pair]): DirectChat => {
        const last = visible(room, user.id).at(-1)
        return {
          room_id: room,
          friend: people.person(pair.find(one => one !== user.id)!),
          last_message: last
            ? { body: last.body, sender_id: last.sender_id, created_at: last.created_at }
            : null,
        }
      })
    // Chats without a visible message get an empty string and sort last.
    const time = ({ last_message }: DirectChat) => last_message?.created_at ?? ''
    return { chats: list.sort((a, b) => (time(a) < time(b) ? 1 : -1)) }
  })
  http.signedIn('POST /dms', ({ user, body }) => {
    const { friend_id } = read(body, { friend_id: id })
    if (!friends.are(user.id, friend_id)) refuse('friend_not_found')
    const room_id = directId(user.id, friend_id)
    if (!directs.has(room_id)) directs.set(room_id, [user.id, friend_id])
    // Only brings the chat back into the list. What was cleared stays cleared.
    place(room_id, user.id).hidden = false
    return { room_id }
  })

  http.signedIn('GET /chats/:id/messages', ({ user, params, query }) => {
    check(params.id!, user)
    // The bound is exclusive, so a client passes the time of its oldest message to go back. Of 120
    // messages the first reply holds 71 to 120, the next 21 to 70.
    const list = visible(params.id!, user.id).filter(one => !query.before || one.created_at < query.before)
    return { messages: list.slice(-PAGE).map(shown) }
  })

  http.signedIn('PUT /messages/:id', ({ user, params, body }) => {
    const wanted = read(body, { body: text(1, TEXT_MAX + 1) })
    checkLength(wanted.body)
    const message = chats.findOwn(params.id!, user.id)
    // Needed besides findOwn, which also finds messages in rooms that are closed by now.
    check(message.room_id, user)
    if (message.media || message.voice) refuse('validation_error')
    return chats.change(message, { ...wanted, edited_at: clock.iso() })
  })
  http.signedIn('DELETE /messages/:id', ({ user, params, query }) => {
    const { scope } = read(query, { scope: oneOf('me', 'everyone') })
    // Any message the user can see will do here, also somebody else's, because removing it for
    // oneself has no time limit and touches no one else.
    const message = chats.find(params.id!, user.id)
    const { room_id } = message
    if (scope === 'me') {
      place(room_id, user.id).removed.add(message.id)
      sockets.toUser(user.id, 'chat:message_deleted', { room_id, message_ids: [message.id] })
      return
    }
    if (message.sender_id !== user.id || message.kind === 'system') refuse('not_sender')
    if (clock.now() - Date.parse(message.created_at) > DELETE_MS) refuse('delete_window_closed')
    // The message stays in the list with a null body and keeps its place in the order.
    return chats.change(message, { body: null, deleted_at: clock.iso() })
  })

  // Friends' chats and activities for two can be changed by either side, larger ones only by the
  // host.
  function mayChange(room: Id, user: User): boolean {
    const activity = activities.get(room)
    return !activity || activity.max_participants === 2 || activity.host === user.id
  }
  http.signedIn('GET /chats/:id/settings', ({ user, params }) => {
    check(params.id!, user)
    return {
      can_change: mayChange(params.id!, user),
      message_retention: retentions.get(params.id!) ?? 'unlimited',
    }
  })
  http.signedIn('PUT /chats/:id/settings', ({ user, params, body }) => {
    const room_id = params.id!
    check(room_id, user)
    if (!mayChange(room_id, user)) refuse('not_allowed')
    const wanted = read(body, { message_retention: oneOf(...(Object.keys(RETENTION_MS) as Retention[])) })
    retentions.set(room_id, wanted.message_retention)
    sockets.toRoom(room_id, 'chat:settings_updated', { room_id, ...wanted })
    return wanted
  })

  function muteState(room: Id, user: Id): ChatMuteState {
    const { muted, muted_until: until } = place(room, user)
    // The end is compared at each reading, so a mute runs out without a timer.
    const holds = muted && (!until || until > clock.iso())
    return { muted: holds, until: holds ? until : null }
  }
  http.signedIn('GET /chats/:id/mute', ({ user, params }) => {
    check(params.id!, user)
    return muteState(params.id!, user.id)
  })
  http.signedIn('PUT /chats/:id/mute', ({ user, params, body }) => {
    check(params.id!, user)
    const { duration } = read(body, { duration: oneOf('1h', '8h', 'forever', 'off') })
    // Null for both forever and off; the muted flag tells them apart. For 1h at 12:00 the end is
    // 13:00.
    const hours = { '1h': 1, '8h': 8, forever: null, off: null }[duration]
    Object.assign(place(params.id!, user.id), {
      muted: duration !== 'off',
      muted_until: hours && clock.iso(hours * HOUR_MS),
    })
    return muteState(params.id!, user.id)
  })

  http.signedIn('DELETE /chats/:id', ({ user, params, query }) => {
    const room_id = params.id!
    const everyone = members(room_id)
    check(room_id, user)
    const scope = read(query, { scope: oneOf('me', 'everyone') }).scope
    if (scope === 'everyone' && !mayChange(room_id, user)) refuse('not_allowed')
    // Clearing drops no messages, it moves each user's lower bound to the newest one. What is
    // written later lies above it and is seen, and say then brings the room back.
    const newest = messages.get(room_id)?.at(-1)?.created_at ?? ''
    for (const one of scope === 'me' ? [user.id] : everyone) {
      Object.assign(place(room_id, one), { hidden: true, cleared_up_to: newest })
      if (one !== user.id) sockets.toUser(one, 'chat:cleared', { room_id })
    }
  })

  sockets.on('chat:join', ({ user, socket, payload }) => {
    const { room_id } = read(payload, { room_id: id })
    check(room_id, user)
    // From here on the socket receives the room's events, so the check has to come first.
    socket.join(`room:${room_id}`)
    return {
      room: chats.room(room_id),
      receipts: members(room_id)
        .filter(one => one !== user.id)
        .map(one => receipt(room_id, one, user.id)),
      messages: visible(room_id, user.id).slice(-PAGE).map(shown),
    }
  })
  sockets.on('chat:leave', ({ socket, payload }) => {
    void socket.leave(`room:${read(payload, { room_id: id }).room_id}`)
  })

  sockets.on('chat:send', ({ user, payload }) => {
    const sent = read(payload, { room_id: id, body: text(1, TEXT_MAX + 1), client_id: text(1, 100) })
    checkLength(sent.body)
    check(sent.room_id, user)
    return { message: say(sent.room_id, user, { body: sent.body }, sent.client_id) }
  })

  sockets.on('chat:react', ({ user, payload }) => {
    const { room_id, message_id, emoji } = read(payload, { room_id: id, message_id: id, emoji: text(1, 10) })
    check(room_id, user)
    if (!REACTIONS.includes(emoji)) refuse('invalid_reaction')
    const message = messages.get(room_id)?.find(one => one.id === message_id)
    if (!message || message.deleted_at || message.kind === 'system') refuse('message_not_found')
    const before = message.reactions ?? []
    const had = before.find(one => one.user_ids.includes(user.id))?.emoji
    // The same emoji a second time takes the reaction back.
    const now = had === emoji ? null : emoji
    // The user is taken out of all lists before being put into one, so each has at most one
    // reaction: with 👍 from a and b, a choosing ❤️ leaves 👍 to b and ❤️ to a.
    const users = new Map(before.map(one => [one.emoji, one.user_ids.filter(other => other !== user.id)]))
    if (now) users.set(now, [...(users.get(now) ?? []), user.id])
    // Emojis that nobody holds any more are dropped. Equal counts keep their order, as the sort is
    // stable.
    message.reactions = [...users]
      .filter(([, user_ids]) => user_ids.length > 0)
      .map(([symbol, user_ids]) => ({ emoji: symbol, count: user_ids.length, user_ids }))
      .sort((a, b) => b.count - a.count)
    sockets.toRoom(room_id, 'chat:reaction', { room_id, message_id, user_id: user.id, emoji: now })
    return { emoji: now }
  })

  sockets.on('chat:receipt', ({ user, payload }) => {
    const sent = read(payload, {
      room_id: id,
      read_up_to: optional(moment),
      delivered_up_to: optional(moment),
    })
    check(sent.room_id, user)
    const own = place(sent.room_id, user.id)
    // Receipts only move forward: one for 12:00 that arrives after one for 12:05 changes nothing.
    const later = (a: Iso | null, b: Iso | undefined) => (b && b > (a ?? '') ? b : a)
    own.read_up_to = later(own.read_up_to, sent.read_up_to)
    // What is read has also been delivered, so the reading time stands in when no delivery time is
    // sent.
    own.delivered_up_to = later(own.delivered_up_to, sent.delivered_up_to ?? sent.read_up_to)
    // Sent to each socket singly, because what a receipt shows depends on the viewer's own privacy
    // setting too.
    for (const socket of sockets.inRoom(sent.room_id)) {
      const viewer: Id = socket.data.user.id
      socket.emit('chat:receipts', { room_id: sent.room_id, receipt: receipt(sent.room_id, user.id, viewer) })
    }
  })

  sockets.on('chat:screenshot', ({ user, payload }) => {
    const { room_id } = read(payload, { room_id: id })
    check(room_id, user)
    chats.addLine(room_id, user.id, 'screenshot')
  })

  world.onSeed(seed => {
    const idOfSeeded = (name: string) => people.find(name).id
    for (const { room, messages: wanted } of seed.chats ?? []) {
      const pair = typeof room === 'string' ? null : (room.map(idOfSeeded) as [Id, Id])
      const roomId = pair ? directId(...pair) : activities.named(room as string).id
      // Must come before members is asked, which would otherwise not know the pair.
      if (pair) directs.set(roomId, pair)
      const everyone = members(roomId)
      // A number stands for that many made-up texts, by the members in turn. With 3 and two
      // members, the first writes 3 minutes ago, the second 2 and the first again 1.
      const texts =
        typeof wanted === 'number'
          ? Array.from({ length: wanted }, (_, i) => ({
              from: everyone[i % everyone.length]!,
              body: `Message ${i + 1}`,
              minutes_ago: wanted - i,
            }))
          : wanted
      // Uses add and not say, so seeding sends no events and leaves hidden rooms hidden.
      for (const { from, body, minutes_ago } of texts) {
        const created_at = clock.iso(-minutes_ago * 60_000)
        add(roomId, { sender_id: idOfSeeded(from), body, created_at })
      }
    }
  })

  return chats
}

export type Chats = ReturnType<typeof chats>
