import { t } from '../../i18n/i18n'
import type { Stop } from '../../platform/once'
import { joinApi } from '../../services/api'
import { LONGEST_TIMER_MS } from '../../services/longestTimer'
import { numberedRuns } from '../../services/numberedRuns'
import type { ChatMessage, ChatReceipt, ChatRoom } from '../../services/records/chat'
import type { Id, Iso, Person } from '../../services/records/common'
import type { ServerEvents } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { type AppSocket, emitWithAck, listen, reactWithAck } from '../../shell/realtime/socket'
import { showError } from '../../ui/popups'
import { markRoomRead } from '../unread/unreadChats'
import { isExpired, nextExpiryIn, serverClock } from './expiry'
import { DELETE_FOR_EVERYONE_WINDOW_MS } from './messageRules'
import {
  forgetUnsent,
  onUnsentChanged,
  openRoom,
  type SendOutcome,
  type Unsent,
  type Upload,
  unsentIn,
} from './outbox'
import { applyReaction, myReactionOf } from './reactions'
import { reasonText } from './reasons'
import { type ChatRow, LIVE_WINDOW, mayHaveOlder, mergeHistory, shownRows, withSent } from './rows'
import { answered, askAgain, onOutcome, putBackInLine, send, settleUploads } from './sending'

/** Without a connection for so long, the messages are read in the other way. */
const REST_HISTORY_AFTER_MS = 6000
/** The line stands, but the server didn't let the user into the room. */
const REJOIN_MS = 4000
const NOTICE_MS = 3000

export interface RoomState {
  /** Null until the first join, and again once the room is over. */
  room: ChatRoom | null
  /** One for each member. */
  receipts: readonly ChatReceipt[]
  /** Oldest first. */
  rows: readonly ChatRow[]
  loading: boolean
  /** Messages have arrived at least once: only then does an empty list mean an empty chat. */
  hasHistory: boolean
  /** What is shown was read while there was no connection. */
  isOffline: boolean
  hasOlder: boolean
  loadingOlder: boolean
  closed: boolean
  /** The organizer has removed the user. */
  removed: boolean
  /** Seen as a chat between friends once; a closed room no longer tells. */
  wasDirect: boolean
  /** Why the last action failed. */
  error: string | null
  /** A short confirmation that goes by itself. */
  notice: string | null
}

const OPENING: RoomState = {
  room: null,
  receipts: [],
  rows: [],
  loading: true,
  hasHistory: false,
  isOffline: false,
  hasOlder: false,
  loadingOlder: false,
  closed: false,
  removed: false,
  wasDirect: false,
  error: null,
  notice: null,
}

const seen = new Map<Id, Person>()
onSignOut(() => seen.clear())

/** Somebody who was in one of the rooms and may have left: their messages are still there. */
export const personSeen = (id: Id): Person | null => seen.get(id) ?? null

/**
 * One visit to a chat room: its messages, and what the server tells of it. It draws nothing. What its user writes
 * goes out whether they stay or not.
 */
export function createRoomSession(roomId: Id, userId: Id, loadPage = joinApi.messages) {
  const state = createStore(OPENING)
  const room = { roomId, userId }
  const isMine = sessionGuard()
  const beginLoad = numberedRuns()
  const beginOlder = numberedRuns()
  const beginCheck = numberedRuns()
  /** How the user has reacted while the server has not said so; null takes a reaction back. */
  const reacting = new Map<Id, { emoji: string | null }>()
  /** What the server has, by its time. */
  let sent: readonly ChatRow[] = []
  let liveWindow = LIVE_WINDOW
  /** Whoever has scrolled up to the first message still waits there. */
  let lacksOlder = false
  /** What has come since the history was asked for. */
  let news = new Set<Id>()
  /** The newest message before which none is missing: what was sent while the room was not joined may lie above a gap. */
  let wholeUpTo: Iso = ''
  /** Gone for good: a page that was already on its way must not bring them back. */
  const gone = new Set<Id>()
  let socket: AppSocket | null = null
  let isSeen = false
  let isOpen = false
  let isJoined = false
  let rejoining: ReturnType<typeof setTimeout> | undefined
  let expiry: ReturnType<typeof setTimeout> | undefined
  let noticeEnd: ReturnType<typeof setTimeout> | undefined

  const change = (part: Partial<RoomState>) => state.set({ ...state.get(), ...part })

  /** All at once: each change draws the chat anew. */
  function show(messages = sent, more: Partial<RoomState> = {}): void {
    const now = serverClock.now()
    sent = messages.filter(row => !isExpired(row, now))
    settleUploads(room, sent)
    askAgain(room, sent)
    const rows = shownRows({ sent, unsent: unsentIn(room), answered }, userId)
    change({ ...more, rows: rows.map(withReaction) })

    clearTimeout(expiry)
    const wait = isOpen ? nextExpiryIn(sent, now) : null
    if (wait !== null) expiry = setTimeout(show, Math.min(wait + 50, LONGEST_TIMER_MS))
  }

  function withReaction(row: ChatRow): ChatRow {
    const mine = reacting.get(row.id)
    return mine ? { ...row, reactions: applyReaction(row.reactions, userId, mine.emoji) } : row
  }

  /** A new message, at its place. The oldest ones make room for it. */
  function add(row: ChatRow): void {
    news.add(row.id)
    const all = withSent(sent, row)
    const tooMany = all.length + unsentIn(room).length - liveWindow
    if (tooMany > 0)
      show(all.slice(tooMany), { hasOlder: true }) // they can be loaded again
    else show(all)
  }

  function changeRow(id: Id, part: Partial<ChatRow>): void {
    if (findSent(id)) show(sent.map(row => (row.id === id ? { ...row, ...part } : row)))
  }

  const findSent = (id: Id) => sent.find(row => row.id === id)

  function setReaction(id: Id, by: Id, emoji: string | null): void {
    changeRow(id, { reactions: applyReaction(findSent(id)?.reactions, by, emoji) })
  }

  function removeRows(ids: readonly Id[]): void {
    for (const id of ids) gone.add(id)
    show(sent.filter(({ id }) => !ids.includes(id)))
  }

  function setRoom(room: ChatRoom, receipts = state.get().receipts): void {
    const isMember = (id: Id) => room.members.some(member => member.id === id)
    for (const member of room.members) seen.set(member.id, member)
    change({
      room,
      receipts: receipts.filter(receipt => isMember(receipt.user_id)), // nobody waits for who has left
      wasDirect: state.get().wasDirect || room.kind === 'direct',
    })
  }

  function changeRoom(part: Partial<ChatRoom>): void {
    const { room } = state.get()
    if (room) change({ room: { ...room, ...part } })
  }

  /** Nothing can be written any more. */
  function close(): void {
    change({ closed: true })
  }

  function forgetMessages(): void {
    for (const { id } of sent) gone.add(id)
    beginOlder()
    beginCheck()
    show([], { hasOlder: false, loadingOlder: false })
  }

  /** What still waits goes, too. */
  function empty(): void {
    forgetUnsent(room)
    forgetMessages()
  }

  // Receipts

  function acknowledge(created_at: Iso): void {
    if (!socket?.connected) return
    const upTo = isSeen ? { read_up_to: created_at } : { delivered_up_to: created_at }
    socket.emit('chat:receipt', { room_id: roomId, ...upTo })
    if (isSeen) markRoomRead(roomId)
  }

  // History

  /** `page` takes its place among the messages; it reaches up to those that `isYounger` tells. */
  function withPage(page: readonly ChatMessage[], isYounger: (row: ChatRow) => boolean, keepsOlder = true) {
    const first = keepsOlder && mayHaveOlder(page.length) ? page[0]!.created_at : ''
    return mergeHistory(
      sent,
      page.filter(({ id }) => !gone.has(id)),
      row => row.created_at < first || isYounger(row),
    )
  }

  function takeHistory(page: readonly ChatMessage[]): void {
    serverClock.check(page)
    beginCheck()
    const [oldest] = page
    const [oldestShown] = sent
    // else there may be others between what was shown and this page
    const joinsOn = !!oldest && !!oldestShown && mayHaveOlder(page.length) && oldest.created_at <= wholeUpTo
    const keepsOlder = joinsOn && oldestShown.created_at < oldest.created_at
    if (!joinsOn) beginOlder() // a page that is on its way would leave a gap
    const changeableFrom = Date.parse(wholeUpTo) - DELETE_FOR_EVERYONE_WINDOW_MS
    wholeUpTo = page.at(-1)?.created_at ?? ''
    show(
      withPage(page, ({ id }) => news.has(id), joinsOn),
      {
        hasHistory: true,
        hasOlder: keepsOlder ? state.get().hasOlder : mayHaveOlder(page.length),
        loadingOlder: joinsOn && state.get().loadingOlder,
        loading: false,
      },
    )
    if (keepsOlder) void checkOlder(oldest.created_at, changeableFrom)
    if (lacksOlder) void loadOlder()
  }

  /** What others have changed or taken back while there was no line still stands above the newest page. */
  async function checkOlder(before: Iso, changeableFrom: number): Promise<void> {
    const isNewest = beginCheck()
    while (sent[0] && sent[0].created_at < before && Date.parse(before) > changeableFrom) {
      const reply = await loadPage(roomId, before).catch(() => null)
      if (!reply || !isNewest()) return
      takeOlder(reply.messages, before)
      before = reply.messages[0]?.created_at ?? ''
    }
  }

  /** The page that ends before that moment. */
  function takeOlder(page: readonly ChatMessage[], before: Iso, more: Partial<RoomState> = {}): void {
    const all = withPage(page, ({ created_at }) => created_at >= before)
    liveWindow = Math.max(liveWindow, all.length + unsentIn(room).length)
    show(all, { ...(!mayHaveOlder(page.length) && { hasOlder: false }), ...more })
  }

  async function join(): Promise<void> {
    const line = socket
    clearTimeout(rejoining)
    if (!line?.connected) return
    const isNewest = beginLoad()
    news = new Set()
    isJoined = false
    change({ isOffline: false })
    const answer = await emitWithAck(line, 'chat:join', { room_id: roomId })
    if (!isNewest()) return
    if (answer.ok) {
      isJoined = true
      if (state.get().closed) gone.clear() // it has come back, and its messages with it
      setRoom(answer.room, answer.receipts)
      change({ closed: false })
      takeHistory(answer.messages)
      const newest = answer.messages.at(-1)
      if (newest) acknowledge(newest.created_at)
      putBackInLine(room)
    } else if (answer.error === 'room_not_found') {
      change({ closed: true, loading: false })
    } else if (answer.error === 'network_error' || !state.get().hasHistory) {
      await loadHistory()
    } else {
      joinLater()
    }
  }

  /** Nothing else would bring what is said from now on. All who were cut off together must not ask together. */
  function joinLater(): void {
    rejoining = setTimeout(join, REJOIN_MS * (0.5 + Math.random()))
  }

  async function loadHistory(): Promise<void> {
    const isNewest = beginLoad()
    news = new Set()
    change({ isOffline: !socket?.connected })
    const reply = await loadPage(roomId).catch(() => null)
    if (!isNewest()) return
    if (reply) takeHistory(reply.messages)
    change({ loading: false })
    if (socket?.connected) joinLater()
  }

  async function loadOlder(): Promise<void> {
    const { hasOlder, loadingOlder } = state.get()
    const [oldest] = sent
    if (!hasOlder || loadingOlder || !oldest) return
    const isNewest = beginOlder()
    change({ loadingOlder: true })
    const reply = await loadPage(roomId, oldest.created_at).catch(() => null)
    if (!isNewest()) return
    lacksOlder = !reply
    if (!reply) return change({ loadingOlder: false })
    takeOlder(reply.messages, oldest.created_at, { loadingOlder: false })
  }

  // Sending

  const newestShown = () => sent.at(-1)?.created_at ?? null

  function onSent({ row }: Unsent, outcome: SendOutcome): void {
    if (row.room_id !== roomId || row.sender_id !== userId) return
    if (!outcome.ok) {
      if (outcome.error === 'room_not_found') close()
      return
    }
    const { message } = outcome
    const shown = findSent(message.id) // with what others have made of it since
    const [oldest] = sent
    const isFurtherUp = state.get().hasOlder && oldest && message.created_at < oldest.created_at
    if (gone.has(message.id) || isFurtherUp) return
    add({ ...message, ...shown, state: 'sent', ...(row.voice && { localUri: row.localUri }) })
  }

  /** The line under the messages; null clears it. After the chat was left, a popup. */
  function setError(error: string | null): void {
    if (isOpen) change({ error })
    else if (error && isMine()) showError(error)
  }

  // What the server tells

  const events = {
    'chat:message'(message) {
      serverClock.heard(message)
      if (!findSent(message.id)) add({ ...message, state: 'sent' })
      if (isJoined) wholeUpTo = message.created_at
      acknowledge(message.created_at)
    },
    'chat:message_updated': ({ id, ...part }) => changeRow(id, part),
    'chat:message_deleted': ({ message_ids }) => removeRows(message_ids),
    'chat:reaction': ({ message_id, user_id, emoji = null }) => setReaction(message_id, user_id, emoji),
    'chat:receipts'({ receipt }) {
      const others = state.get().receipts.filter(({ user_id }) => user_id !== receipt.user_id)
      change({ receipts: [...others, receipt] })
    },
    'chat:settings_updated': ({ message_retention }) => changeRoom({ message_retention }),
    'chat:cleared'() {
      forgetMessages() // what the user is just sending is none of those
    },
    chat_session_closed() {
      empty()
      change({ room: null, closed: true })
    },
    'group:member_joined': ({ room }) => setRoom(room),
    'group:member_left': ({ room }) => (room ? setRoom(room) : close()),
    'group:member_kicked'({ user_id, room }) {
      if (user_id !== userId) {
        events['group:member_left']({ room_id: roomId, room })
        return
      }
      empty()
      change({ room: null, closed: true, removed: true })
    },

    // The user may have left on another phone, or be let in again: the server tells who has asked to join.
    'join_request:updated'({ requester }) {
      if (requester.id === userId) void join()
    },
    'intent:host_changed'() {
      if (state.get().room?.members.some(({ id, role }) => id === userId && role === 'owner')) void join()
    },
  } satisfies Partial<ServerEvents>

  return {
    roomId,
    userId,
    get: state.get,
    use: state.use,

    /** While its screen is there. */
    open(): Stop {
      isOpen = true
      const stops = [openRoom(room), onUnsentChanged(show), onOutcome(onSent)]
      show()
      return () => {
        isOpen = false
        for (const stop of stops) stop()
        putBackInLine(room) // nobody is there to see them fail, and to try again
        clearTimeout(expiry)
        clearTimeout(noticeEnd)
        beginLoad()
        beginOlder()
        beginCheck()
      }
    },

    /** Takes part in the room over this connection, for as long as there is one. */
    attach(line: AppSocket): Stop {
      socket = line
      const rejoin = () => void join()
      const stopEvents = listen(line, events, roomId)
      line.on('connect', rejoin)
      rejoin()
      return () => {
        stopEvents()
        line.off('connect', rejoin)
        beginLoad()
        clearTimeout(rejoining)
        isJoined = false
        if (line.connected) line.emit('chat:leave', { room_id: roomId })
        socket = null
      }
    },

    /** For a chat that is opened without a connection. */
    watchForOffline(): Stop {
      const timer = setTimeout(() => {
        if (state.get().loading && !socket?.connected) void loadHistory()
      }, REST_HISTORY_AFTER_MS)
      return () => clearTimeout(timer)
    },

    /** Once more: another screen of this room has ended its part in it, or the messages could not be read. */
    reload: () => (socket?.connected ? join() : loadHistory()),
    loadOlder,

    /** Whether somebody looks at the messages now. */
    see(seen: boolean): void {
      const isBack = seen && !isSeen
      isSeen = seen
      if (isBack) show() // the timer of what disappears may have slept
      const newest = newestShown()
      if (isBack && newest && isJoined) acknowledge(newest)
    },

    send(content: string | Upload): void {
      if (typeof content !== 'string') setError(null) // that the last one was refused, or too short
      send(room, content, newestShown())
    },

    /** Changes a message that is shown, by what the server or the user has made of it. */
    changeRow,
    removeRows,
    changeRoom,
    close,
    /** The user has deleted the chat, or wants nothing more of the other. */
    empty,

    async react({ id }: ChatRow, emoji: string): Promise<void> {
      if (!socket) return
      const shown = state.get().rows.find(row => row.id === id)
      const mine = { emoji: myReactionOf(shown?.reactions, userId) === emoji ? null : emoji }
      reacting.set(id, mine)
      show()
      const answer = await reactWithAck(socket, { room_id: roomId, message_id: id, emoji })
      if (answer.ok) setReaction(id, userId, answer.emoji ?? null)
      if (reacting.get(id) !== mine) return // the user has thought again
      reacting.delete(id)
      show() // as the server has said last
      const isThere = myReactionOf(findSent(id)?.reactions, userId) === mine.emoji // only the answer was lost
      if (!answer.ok && !isThere) setError(reasonText(t, answer.error))
    },

    tellScreenshot(): void {
      if (socket?.connected) void emitWithAck(socket, 'chat:screenshot', { room_id: roomId })
    },

    setError,
    showNotice(notice: string): void {
      clearTimeout(noticeEnd)
      change({ notice })
      noticeEnd = setTimeout(() => change({ notice: null }), NOTICE_MS)
    },
  }
}

export type RoomSession = ReturnType<typeof createRoomSession>
