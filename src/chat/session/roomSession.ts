import type { Socket } from 'socket.io-client'
import { t } from '../../i18n/i18n'
import type { Stop } from '../../platform/once'
import { joinApi } from '../../services/api'
import { codeOf } from '../../services/client'
import { numberedRuns } from '../../services/numberedRuns'
import type {
  ChatMessage,
  ChatReceipt,
  ChatRoom,
  MessageMedia,
  MessageVoice,
} from '../../services/records/chat'
import type { Id, Iso } from '../../services/records/common'
import type { SocketAck } from '../../services/records/socket'
import { sessionGuard } from '../../services/sessionGuard'
import { requestSupport, wantsSupport } from '../../services/signals'
import { createStore } from '../../services/store'
import { emitWithAck, reactWithAck } from '../../shell/realtime/socket'
import { showError } from '../../ui/popups'
import { markRoomRead } from '../unread/unreadChats'
import { isExpired, nextExpiryIn, serverClock } from './expiry'
import { createOutbox, keepForRetry, type OutboxEntry } from './outbox'
import { applyReaction, myReactionOf } from './reactions'
import { reasonText } from './reasons'
import {
  type ChatRow,
  covered,
  LIVE_WINDOW,
  type Lists,
  mayHaveOlder,
  mergeHistory,
  prependOlder,
  shownRows,
  type Unsent,
  withSent,
} from './rows'

/** Without a connection for so long, the messages are read in the other way. */
const REST_HISTORY_AFTER_MS = 6000
const NOTICE_MS = 3000
const LONGEST_TIMER_MS = 2 ** 31 - 1

/** The server's copy of the message, or why there is none. */
export type SendOutcome = SocketAck<{ message: ChatMessage }> | { ok: false; error?: string }

/** Something of the user's that goes into the room. */
export interface Outgoing {
  /** Photos and voice messages have an emoji here. */
  body: string
  media?: MessageMedia
  voice?: MessageVoice
  /** Shown, or played, in place of the server's file. */
  localUri?: string
  /** The row goes on with `localUri` after it was sent. */
  keepsFile?: boolean
  /**
   * One attempt. Each has the same id, by which the server knows a repeat. What it throws counts as a refusal with
   * that error's code.
   */
  post(clientId: string): Promise<SendOutcome>
}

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

interface Sending extends Unsent {
  outgoing: Outgoing
  /** Goes out again by itself, since it is kept on the phone. */
  isText: boolean
}

type JoinReply = { room: ChatRoom; receipts: ChatReceipt[]; messages: ChatMessage[] }
type InRoom = { room_id: Id }

let messageCount = 0

/**
 * One visit to a chat room: its messages, what is on its way, and what the server tells of it. It draws nothing, and
 * goes on sending after the screen has gone.
 */
export function createRoomSession(roomId: Id, userId: Id, loadPage = joinApi.messages) {
  const state = createStore(OPENING)
  const outbox = createOutbox(userId, roomId)
  const isMine = sessionGuard()
  const beginLoad = numberedRuns()
  const beginOlder = numberedRuns()
  const reacting = new Map<Id, symbol>()

  let lists: Lists<Sending> = { sent: [], unsent: [], answered: new Set() }
  let liveWindow = LIVE_WINDOW
  /** What has come since the history was asked for. */
  let news = new Set<Id>()
  /** Gone for good: a page that was already on its way must not bring them back. */
  const gone = new Set<Id>()
  let socket: Socket | null = null
  let isSeen = false
  let isOpen = false
  let joining = false
  let resending = false
  let expiry: ReturnType<typeof setTimeout> | undefined
  let noticeEnd: ReturnType<typeof setTimeout> | undefined
  let restored: Promise<void> = Promise.resolve()

  const change = (part: Partial<RoomState>) => state.set({ ...state.get(), ...part })

  /** All at once: each change draws the chat anew. */
  function show(part: Partial<Lists<Sending>>, more: Partial<RoomState> = {}): void {
    const now = serverClock.now()
    lists = { ...lists, ...part }
    lists.sent = lists.sent.filter(row => !isExpired(row, now))
    change({ ...more, rows: shownRows(lists, userId) })

    clearTimeout(expiry)
    const wait = isOpen ? nextExpiryIn(lists.sent, now) : null
    if (wait !== null) expiry = setTimeout(() => show({}), Math.min(wait + 50, LONGEST_TIMER_MS))
  }

  const find = (id: string) => lists.unsent.find(({ row }) => row.id === id)

  /** A new message, at its place. The oldest ones make room for it. */
  function add(row: ChatRow): void {
    news.add(row.id)
    const sent = withSent(lists.sent, row)
    const tooMany = sent.length + lists.unsent.length - liveWindow
    if (tooMany > 0)
      show({ sent: sent.slice(tooMany) }, { hasOlder: true }) // they can be loaded again
    else show({ sent })
  }

  function changeRow(id: Id, part: Partial<ChatRow>): void {
    const changed = (row: ChatRow) => (row.id === id ? { ...row, ...part } : row)
    if (find(id)) show({ unsent: lists.unsent.map(one => ({ ...one, row: changed(one.row) })) })
    else if (lists.sent.some(row => row.id === id)) show({ sent: lists.sent.map(changed) })
  }

  function removeRows(ids: readonly Id[]): void {
    for (const id of ids) gone.add(id)
    show({ sent: lists.sent.filter(({ id }) => !ids.includes(id)) })
  }

  function setRoom(room: ChatRoom, receipts = state.get().receipts): void {
    const isMember = (id: Id) => room.members.some(member => member.id === id)
    change({
      room,
      receipts: receipts.filter(receipt => isMember(receipt.user_id)), // nobody waits for who has left
      wasDirect: state.get().wasDirect || room.kind === 'direct',
    })
  }

  /** Nothing can be written any more. */
  function close(): void {
    change({ closed: true })
  }

  function forgetMessages(part: Partial<Lists<Sending>> = { sent: [], unsent: [] }): void {
    beginOlder()
    show(part, { hasOlder: false, loadingOlder: false })
  }

  // Receipts

  function acknowledge(created_at: Iso): void {
    if (!socket?.connected) return
    const upTo = isSeen ? { read_up_to: created_at } : { delivered_up_to: created_at }
    socket.emit('chat:receipt', { room_id: roomId, ...upTo })
    if (isSeen) markRoomRead(roomId)
  }

  // History

  function takeHistory(page: readonly ChatMessage[]): void {
    serverClock.check(page)
    beginOlder() // an older page that is on its way would leave a gap
    const current = page.filter(({ id }) => !gone.has(id))
    show(
      { sent: mergeHistory(lists.sent, current, news) },
      { hasHistory: true, hasOlder: mayHaveOlder(page.length), loadingOlder: false, loading: false },
    )
  }

  async function join(): Promise<void> {
    const line = socket
    if (!line?.connected) return
    const isNewest = beginLoad()
    news = new Set()
    joining = true
    const answer = await emitWithAck<JoinReply>(line, 'chat:join', { room_id: roomId })
    if (!isNewest()) return
    joining = false
    if (answer.ok) {
      setRoom(answer.room, answer.receipts)
      change({ closed: false, isOffline: false })
      takeHistory(answer.messages)
      const newest = answer.messages.at(-1)
      if (newest) acknowledge(newest.created_at)
      void resend()
    } else if (answer.error === 'room_not_found') {
      close()
    } else if (answer.error === 'network_error') {
      await loadHistory()
      return
    }
    change({ loading: false })
  }

  async function loadHistory(): Promise<void> {
    const isNewest = beginLoad()
    news = new Set()
    joining = false
    change({ isOffline: true })
    const reply = await loadPage(roomId).catch(() => null)
    if (!isNewest()) return
    if (reply) takeHistory(reply.messages)
    change({ loading: false })
  }

  async function loadOlder(): Promise<void> {
    const { hasOlder, loadingOlder } = state.get()
    const oldest = lists.sent[0]
    if (!hasOlder || loadingOlder || !oldest) return
    const isNewest = beginOlder()
    change({ loadingOlder: true })
    const reply = await loadPage(roomId, oldest.created_at).catch(() => null)
    if (!isNewest()) return
    if (reply) {
      const sent = prependOlder(
        lists.sent,
        reply.messages.filter(({ id }) => !gone.has(id)),
      )
      liveWindow = Math.max(liveWindow, sent.length + lists.unsent.length)
      show({ sent }, { hasOlder: mayHaveOlder(reply.messages.length), loadingOlder: false })
    } else {
      change({ loadingOlder: false })
    }
  }

  // Sending

  async function attempt(sending: Sending): Promise<void> {
    const { outgoing, isText } = sending
    const { id } = sending.row
    if (sending.row.state === 'failed') {
      changeRow(id, { state: 'sending', error: undefined, created_at: serverClock.iso() })
    }
    const outcome: SendOutcome = await outgoing
      .post(id)
      .catch(error => ({ ok: false, error: codeOf(error) ?? 'network_error' }))

    if (outcome.ok) {
      arrived(id, outcome.message, outgoing)
      if (isText) void outbox.drop(id)
      return
    }
    const { error } = outcome
    changeRow(id, { state: 'failed', error })
    if (isText && !keepForRetry(error)) void outbox.drop(id)
    if (error === 'room_not_found') close()
    const isKept = isText && keepForRetry(error)
    if (!isOpen && !isKept && isMine()) showError(reasonText(t, error)) // its row went with the screen

    // only the answer was lost: the server knows this text, and says so when it gets it again
    const failed = find(id)
    const isThere = failed && covered(lists, userId).has(failed)
    if (isThere && isText && error === 'network_error' && socket?.connected) await attempt(failed)
  }

  function arrived(id: string, message: ChatMessage, { localUri, keepsFile }: Outgoing): void {
    const shown = lists.sent.find(one => one.id === message.id) // with what others have made of it since
    lists = {
      ...lists,
      unsent: lists.unsent.filter(({ row }) => row.id !== id),
      answered: new Set([...lists.answered, message.id]),
    }
    const [oldest] = lists.sent
    const isFurtherUp = state.get().hasOlder && oldest && message.created_at < oldest.created_at
    if (gone.has(message.id) || isFurtherUp) show({})
    else add({ ...message, ...shown, state: 'sent', ...(keepsFile && { localUri }) })
  }

  function textOutgoing(body: string, after: Iso | null): Outgoing {
    return {
      body,
      async post(id) {
        const line = socket // the user may leave before the text is stored
        // first, so that the text outlives an app that ends now
        await outbox.keep({ id, body, created_at: new Date().toISOString(), after })
        // a closed line would keep it until the next one, and send it there before the room is joined
        if (!line?.connected) return { ok: false, error: 'network_error' }
        const sent = { room_id: roomId, body, client_id: id }
        const answer = await emitWithAck<{ message: ChatMessage }>(line, 'chat:send', sent)
        if (answer.ok && wantsSupport(answer)) requestSupport()
        return answer
      },
    }
  }

  function begin(outgoing: Outgoing, isText: boolean, after: Iso | null): void {
    messageCount += 1
    const { body, media, voice, localUri } = outgoing
    const row: ChatRow = {
      id: `local-${Date.now()}-${messageCount}`,
      room_id: roomId,
      sender_id: userId,
      body,
      created_at: serverClock.iso(),
      edited_at: null,
      deleted_at: null,
      expires_at: null,
      ...(media && { media }),
      ...(voice && { voice }),
      ...(localUri && { localUri }),
      state: 'sending',
    }
    const sending = { row, after, outgoing, isText }
    show({ unsent: [...lists.unsent, sending] })
    void attempt(sending)
  }
  const newestShown = () => lists.sent.at(-1)?.created_at ?? null

  /** What an earlier visit could not send. */
  async function restore(): Promise<void> {
    const entries = (await outbox.read()).filter(({ id }) => !find(id))
    if (!isOpen || entries.length === 0) return
    const toRow = ({ id, body, created_at, after = null }: OutboxEntry): Sending => ({
      row: {
        id,
        room_id: roomId,
        sender_id: userId,
        body,
        created_at,
        edited_at: null,
        deleted_at: null,
        expires_at: null,
        state: 'failed',
      },
      after,
      outgoing: textOutgoing(body, after),
      isText: true,
    })
    show({ unsent: [...entries.map(toRow), ...lists.unsent] })
  }

  /** Once the room is joined: the texts that are still on the phone, one after another. */
  async function resend(): Promise<void> {
    if (resending) return
    resending = true
    try {
      await restored
      for (const { id } of await outbox.read()) {
        const waiting = find(id)
        if (!socket?.connected || !isOpen) return
        if (waiting?.row.state === 'failed') await attempt(waiting)
      }
    } finally {
      resending = false
    }
  }

  // What the server tells

  const events = {
    'chat:message'(message: ChatMessage) {
      serverClock.heard(message)
      if (!lists.sent.some(({ id }) => id === message.id)) add({ ...message, state: 'sent' })
      acknowledge(message.created_at)
    },
    'chat:message_updated': ({ id, ...part }: InRoom & Partial<ChatMessage> & { id: Id }) =>
      changeRow(id, part),
    'chat:message_deleted': ({ message_ids }: InRoom & { message_ids: Id[] }) => removeRows(message_ids),
    'chat:reaction'(change: InRoom & { message_id: Id; user_id: Id; emoji: string | null }) {
      const row = lists.sent.find(({ id }) => id === change.message_id)
      if (row) changeRow(row.id, { reactions: applyReaction(row.reactions, change.user_id, change.emoji) })
    },
    'chat:receipts'({ receipt }: InRoom & { receipt: ChatReceipt }) {
      const others = state.get().receipts.filter(({ user_id }) => user_id !== receipt.user_id)
      change({ receipts: [...others, receipt] })
    },
    'chat:settings_updated'({ message_retention }: InRoom & Pick<ChatRoom, 'message_retention'>) {
      const { room } = state.get()
      if (room) change({ room: { ...room, message_retention } })
    },
    'chat:cleared'() {
      forgetMessages({ sent: [] }) // what the user is just sending is none of those
    },
    chat_session_closed() {
      forgetMessages()
      change({ room: null })
      close()
    },
    'group:member_joined': ({ room }: InRoom & { room: ChatRoom }) => setRoom(room),
    'group:member_left': ({ room }: InRoom & { room: ChatRoom | null }) => (room ? setRoom(room) : close()),
    'group:member_kicked'({ user_id, room }: InRoom & { user_id: Id; room: ChatRoom | null }) {
      if (user_id !== userId) {
        events['group:member_left']({ room_id: roomId, room })
        return
      }
      forgetMessages()
      change({ room: null, removed: true })
      close()
    },
  }

  return {
    roomId,
    userId,
    get: state.get,
    use: state.use,

    /** While its screen is there. */
    open(): Stop {
      isOpen = true
      restored = restore()
      show({})
      return () => {
        isOpen = false
        clearTimeout(expiry)
        clearTimeout(noticeEnd)
        beginLoad()
        beginOlder()
      }
    },

    /** Takes part in the room over this connection, for as long as there is one. */
    attach(line: Socket): Stop {
      socket = line
      const rejoin = () => void join()
      const handlers = Object.entries(events).map(([event, handle]) => {
        const listener = (payload: unknown) => {
          if (Object(payload).room_id === roomId) (handle as (payload: unknown) => void)(payload)
        }
        return [event, listener] as const
      })
      for (const [event, listener] of handlers) line.on(event, listener)
      line.on('connect', rejoin)
      rejoin()
      return () => {
        for (const [event, listener] of handlers) line.off(event, listener)
        line.off('connect', rejoin)
        beginLoad()
        joining = false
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
      const newest = newestShown()
      if (isBack && newest && !joining) acknowledge(newest)
    },

    sendText(body: string): void {
      const after = newestShown()
      begin(textOutgoing(body, after), true, after)
    },
    /** Everything else. The row is there at once, and stays with its reason when it fails. */
    send: (outgoing: Outgoing) => begin(outgoing, false, newestShown()),
    /** The same again, under the same id. */
    retry(id: string): void {
      const failed = find(id)
      if (failed?.row.state === 'failed') void attempt(failed)
    },

    /** Changes a message that is shown, by what the server or the user has made of it. */
    changeRow,
    removeRows,
    changeRoom(part: Partial<ChatRoom>): void {
      const { room } = state.get()
      if (room) change({ room: { ...room, ...part } })
    },
    close,
    /** The user has deleted the chat, or wants nothing more of the other. */
    empty(): void {
      forgetMessages()
      void outbox.empty()
    },

    async react({ id }: ChatRow, emoji: string): Promise<void> {
      if (!socket) return
      const run = Symbol()
      reacting.set(id, run)
      const shown = () => lists.sent.find(row => row.id === id)
      // others may react meanwhile: only the user's own part changes, and goes back after a refusal
      const apply = (mine: string | null) =>
        changeRow(id, { reactions: applyReaction(shown()?.reactions, userId, mine) })
      const before = myReactionOf(shown()?.reactions, userId)
      apply(before === emoji ? null : emoji)
      const answer = await reactWithAck(socket, { room_id: roomId, message_id: id, emoji })
      if (reacting.get(id) !== run) return // the user has thought again
      reacting.delete(id)
      apply(answer.ok ? answer.emoji : before)
      if (!answer.ok) change({ error: reasonText(t, answer.error) })
    },

    tellScreenshot(): void {
      if (socket?.connected) void emitWithAck(socket, 'chat:screenshot', { room_id: roomId })
    },

    /** The line under the messages; null clears it. After the chat was left, a popup. */
    setError(error: string | null): void {
      if (isOpen) change({ error })
      else if (error && isMine()) showError(error)
    },
    showNotice(notice: string): void {
      clearTimeout(noticeEnd)
      change({ notice })
      noticeEnd = setTimeout(() => change({ notice: null }), NOTICE_MS)
    },
  }
}

export type RoomSession = ReturnType<typeof createRoomSession>
