import { t } from '../../i18n/i18n'
import type { Stop } from '../../platform/once'
import { joinApi } from '../../services/api'
import { createBus } from '../../services/bus'
import { codeOf } from '../../services/client'
import { LONGEST_TIMER_MS } from '../../services/longestTimer'
import { numberedRuns } from '../../services/numberedRuns'
import type {
  ChatMessage,
  ChatReceipt,
  ChatRoom,
  MessageMedia,
  MessageVoice,
} from '../../services/records/chat'
import type { Id, Iso, Person } from '../../services/records/common'
import type { Answer, ServerEvents } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { type AppSocket, emitWithAck, listen, reactWithAck } from '../../shell/realtime/socket'
import { showError } from '../../ui/popups'
import { markRoomRead } from '../unread/unreadChats'
import { forgetDraft } from './drafts'
import { isExpired, nextExpiryIn, serverClock } from './expiry'
import { DELETE_FOR_EVERYONE_WINDOW_MS } from './messageRules'
import { createOutbox, isDue, isWanted, keepForRetry, type OutboxEntry } from './outbox'
import { applyReaction, myReactionOf } from './reactions'
import { reasonText } from './reasons'
import {
  arrivedFile,
  type ChatRow,
  covered,
  LIVE_WINDOW,
  type Lists,
  mayHaveOlder,
  mergeHistory,
  shownRows,
  type Unsent,
  withSent,
} from './rows'
import { answered, giveUp, postText, RETRY_MS } from './sendUnsentTexts'

/** Without a connection for so long, the messages are read in the other way. */
const REST_HISTORY_AFTER_MS = 6000
/** The line stands, but the server didn't let the user into the room. */
const REJOIN_MS = 4000
const NOTICE_MS = 3000
const NO_CONNECTION = { ok: false, error: 'network_error' } as const

/** The server's copy of the message, or why there is none. */
export type SendOutcome = Answer<'chat:send'> | { ok: false; error?: string }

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
  /** Deletes what the app has made for it, once it is known to have arrived although no attempt has said so. */
  discard?(): void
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

let messageCount = 0

/** Photos, videos and voice messages of all visits that may have arrived although nothing said so. */
const files = new Map<string, Unsent>()
const seen = new Map<Id, Person>()
/** Those that failed and whose chat was left: the visit that has it open, or the next one, shows them again. */
let leftBehind: readonly Sending[] = []
const left = createBus<[]>()
/** Rooms in which it is being changed how long messages are kept: what is written from then on has to come after that. */
const settling = new Map<Id, Promise<unknown>>()
onSignOut(() => {
  files.clear()
  settling.clear()
  leftBehind = []
  seen.clear()
})

/** For a chat that was deleted, or is over: a text that still went out would bring it back. */
export function forgetUnsent(userId: Id, roomId: Id): void {
  leftBehind = leftBehind.filter(({ row }) => row.room_id !== roomId)
  void createOutbox(userId, roomId).empty()
  forgetDraft(roomId)
}

/** Somebody who was in one of the rooms and may have left: their messages are still there. */
export const personSeen = (id: Id): Person | null => seen.get(id) ?? null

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
  const beginCheck = numberedRuns()
  /** How the user has reacted while the server has not said so; null takes a reaction back. */
  const reacting = new Map<Id, { emoji: string | null }>()
  /** Texts that have failed and whose turn to go out again is about to come. */
  const inLine = new Set<string>()

  let lists: Lists<Sending> = { sent: [], unsent: [], answered }
  let liveWindow = LIVE_WINDOW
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
  /** The latest join, with the texts that it has taken along. */
  let entered: Promise<void> = Promise.resolve()
  let resent: Promise<void> = Promise.resolve()
  let resending: ReturnType<typeof setTimeout> | undefined
  let expiry: ReturnType<typeof setTimeout> | undefined
  let noticeEnd: ReturnType<typeof setTimeout> | undefined
  let restored: Promise<void> = Promise.resolve()

  const change = (part: Partial<RoomState>) => state.set({ ...state.get(), ...part })

  /** All at once: each change draws the chat anew. */
  function show(part: Partial<Lists<Sending>>, more: Partial<RoomState> = {}): void {
    const now = serverClock.now()
    lists = { ...lists, ...part }
    settle()
    lists.sent = lists.sent.filter(row => !isExpired(row, now))
    const unsent = lists.unsent.map(asShown)
    change({ ...more, rows: shownRows({ ...lists, unsent }, userId).map(withReaction) })

    clearTimeout(expiry)
    const wait = isOpen ? nextExpiryIn(lists.sent, now) : null
    if (wait !== null) expiry = setTimeout(() => show({}), Math.min(wait + 50, LONGEST_TIMER_MS))
  }

  function asShown(one: Sending): Sending {
    return inLine.has(one.row.id) ? { ...one, row: { ...one.row, state: 'sending' } } : one
  }

  function withReaction(row: ChatRow): ChatRow {
    const mine = reacting.get(row.id)
    return mine ? { ...row, reactions: applyReaction(row.reactions, userId, mine.emoji) } : row
  }

  /** Rows that have arrived are done with, whatever becomes of their copies. */
  function settle(): void {
    lists.unsent = lists.unsent.filter(({ row }) => !answered.has(row.id))
    const inRoom = [...files.values()].filter(({ row }) => row.room_id === roomId)
    const found = arrivedFile(lists, inRoom, userId)
    if (!found) return
    const { row, outgoing } = found.file
    setAnswered(row.id, found.copy)
    if (row.state === 'failed') outgoing.discard?.()
    settle()
  }

  function setAnswered(id: string, copy: Id): void {
    answered.add(id).add(copy)
    files.delete(id)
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

  const findSent = (id: Id) => lists.sent.find(row => row.id === id)

  function setReaction(id: Id, by: Id, emoji: string | null): void {
    changeRow(id, { reactions: applyReaction(findSent(id)?.reactions, by, emoji) })
  }

  function removeRows(ids: readonly Id[]): void {
    for (const id of ids) gone.add(id)
    show({ sent: lists.sent.filter(({ id }) => !ids.includes(id)) })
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

  /** Nothing can be written any more. */
  function close(): void {
    change({ closed: true })
  }

  function forgetMessages(part: Partial<Lists<Sending>>): void {
    beginOlder()
    beginCheck()
    show(part, { hasOlder: false, loadingOlder: false })
  }

  /** What still waits goes, too. */
  function empty(): void {
    forgetMessages({ sent: [], unsent: [] })
    forgetUnsent(userId, roomId)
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
      lists.sent,
      page.filter(({ id }) => !gone.has(id)),
      row => row.created_at < first || isYounger(row),
    )
  }

  function takeHistory(page: readonly ChatMessage[]): void {
    serverClock.check(page)
    beginCheck()
    const [oldest] = page
    const [oldestShown] = lists.sent
    // else there may be others between what was shown and this page
    const joinsOn = !!oldest && !!oldestShown && mayHaveOlder(page.length) && oldest.created_at <= wholeUpTo
    const keepsOlder = joinsOn && oldestShown.created_at < oldest.created_at
    if (!joinsOn) beginOlder() // a page that is on its way would leave a gap
    const changeableFrom = Date.parse(wholeUpTo) - DELETE_FOR_EVERYONE_WINDOW_MS
    wholeUpTo = page.at(-1)?.created_at ?? ''
    show(
      { sent: withPage(page, ({ id }) => news.has(id), joinsOn) },
      {
        hasHistory: true,
        hasOlder: keepsOlder ? state.get().hasOlder : mayHaveOlder(page.length),
        loadingOlder: joinsOn && state.get().loadingOlder,
        loading: false,
      },
    )
    if (keepsOlder) void checkOlder(oldest.created_at, changeableFrom)
  }

  /** What others have changed or taken back while there was no line still stands above the newest page. */
  async function checkOlder(before: Iso, changeableFrom: number): Promise<void> {
    const isNewest = beginCheck()
    while (lists.sent[0] && lists.sent[0].created_at < before && Date.parse(before) > changeableFrom) {
      const reply = await loadPage(roomId, before).catch(() => null)
      if (!reply || !isNewest()) return
      takeOlder(reply.messages, before)
      before = reply.messages[0]?.created_at ?? ''
    }
  }

  /** The page that ends before that moment. */
  function takeOlder(page: readonly ChatMessage[], before: Iso, more: Partial<RoomState> = {}): void {
    const sent = withPage(page, ({ created_at }) => created_at >= before)
    liveWindow = Math.max(liveWindow, sent.length + lists.unsent.length)
    show({ sent }, { ...(!mayHaveOlder(page.length) && { hasOlder: false }), ...more })
  }

  function join(): Promise<void> {
    entered = enter()
    return entered
  }

  async function enter(): Promise<void> {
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
      setRoom(answer.room, answer.receipts)
      change({ closed: false })
      takeHistory(answer.messages)
      const newest = answer.messages.at(-1)
      if (newest) acknowledge(newest.created_at)
      await resend()
    } else if (answer.error === 'room_not_found') {
      close()
      change({ loading: false })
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
    const oldest = lists.sent[0]
    if (!hasOlder || loadingOlder || !oldest) return
    const isNewest = beginOlder()
    change({ loadingOlder: true })
    const reply = await loadPage(roomId, oldest.created_at).catch(() => null)
    if (!isNewest()) return
    if (!reply) return change({ loadingOlder: false })
    takeOlder(reply.messages, oldest.created_at, { loadingOlder: false })
  }

  // Sending

  async function attempt(sending: Sending): Promise<void> {
    const { outgoing, isText } = sending
    const { id } = sending.row
    if (sending.row.state === 'failed') {
      changeRow(id, { state: 'sending', error: undefined, created_at: serverClock.iso() })
    }
    const { row, after } = find(id) ?? sending
    if (!isText) {
      files.set(id, { row, after })
      await settling.get(roomId)
    }
    const outcome: SendOutcome = isMine()
      ? await outgoing.post(id).catch(error => ({ ok: false, error: codeOf(error) ?? 'network_error' }))
      : NO_CONNECTION

    if (outcome.ok) {
      arrived(id, outcome.message, outgoing)
      if (isText) void outbox.drop(id)
      return
    }
    const { error } = outcome
    const mayPass = keepForRetry(error)
    if (answered.has(id) && (isText || mayPass)) {
      // meanwhile its copy has come, or the answer to an earlier visit
      if (isText) void outbox.drop(id)
      else outgoing.discard?.()
      return
    }
    // what came was no copy, but sent from another phone of the user's: the server knows its own by their ids
    if (answered.delete(id)) show({ unsent: [...lists.unsent, { ...sending, row }] })
    const file = files.get(id)
    if (file && mayPass) files.set(id, { ...file, failedAt: serverClock.now() })
    else files.delete(id)
    changeRow(id, { state: 'failed', error })
    if (isText && !mayPass) {
      const { body, created_at } = row
      if (isOpen) void outbox.drop(id)
      else if (isMine()) void giveUp(userId, roomId, { id, body: body ?? '', created_at, after }, error)
    }
    if (error === 'room_not_found') close()
    if (!isOpen && !isText && mayPass && isMine()) await loadHistory() // it may be there all the same
    if (answered.has(id)) return
    if (!isOpen && !isText && isMine()) {
      showError(reasonText(t, error)) // its row went with the screen
      leaveBehind()
    }

    // only the answer was lost: the server knows this text, and says so when it gets it again
    const failed = find(id)
    const isThere = failed && covered(lists, userId).has(failed)
    if (isThere && isText && error === 'network_error' && socket?.connected) await attempt(failed)
  }

  function arrived(id: string, message: ChatMessage, { localUri, keepsFile }: Outgoing): void {
    const shown = lists.sent.find(one => one.id === message.id) // with what others have made of it since
    setAnswered(id, message.id)
    const [oldest] = lists.sent
    const isFurtherUp = state.get().hasOlder && oldest && message.created_at < oldest.created_at
    if (gone.has(message.id) || isFurtherUp) show({})
    else add({ ...message, ...shown, state: 'sent', ...(keepsFile && { localUri }) })
  }

  /** Whether the latest new text may go out. The next one must not overtake it. */
  let turn = Promise.resolve(true)

  /**
   * Lets those go first that were written before. False: the chat was left meanwhile, and `sendUnsentTexts` sends them
   * all.
   */
  async function isNext(): Promise<boolean> {
    await restored
    if (!lists.unsent.some(one => one.isText && one.row.state === 'failed')) return true
    await entered
    await resent
    return isOpen
  }

  function textOutgoing(body: string, after: Iso | null, isNew = false): Outgoing {
    return {
      body,
      async post(id) {
        const line = socket // the user may leave before the text is stored
        const waits = isNew
        isNew = false
        const release = outbox.hold()
        try {
          // first, so that the text outlives an app that ends now
          await outbox.keep({ id, body, created_at: new Date().toISOString(), after })
          if (waits) {
            turn = turn.then(isNext)
            if (!(await turn) || !find(id)) return NO_CONNECTION // the chat was left, or deleted
          }
          await settling.get(roomId)
          // a closed line would keep it until the next one, and send it there before the room is joined
          return line?.connected ? await postText(line, roomId, { id, body }) : NO_CONNECTION
        } finally {
          release()
        }
      },
    }
  }

  const ownMessage = (id: string, body: string, created_at: Iso): ChatMessage => ({
    id,
    room_id: roomId,
    sender_id: userId,
    body,
    created_at,
    edited_at: null,
    deleted_at: null,
    expires_at: null,
  })

  function begin(outgoing: Outgoing, isText: boolean, after: Iso | null): void {
    messageCount += 1
    const { body, media, voice, localUri } = outgoing
    const row: ChatRow = {
      ...ownMessage(`local-${Date.now()}-${messageCount}`, body, serverClock.iso()),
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

  function leaveBehind(): void {
    if (!isMine()) return // the screen goes after the account
    const failed = lists.unsent.filter(
      ({ isText, row }) => !isText && row.state === 'failed' && keepForRetry(row.error),
    )
    lists.unsent = lists.unsent.filter(one => !failed.includes(one))
    leftBehind = [...leftBehind, ...failed]
    left.emit()
  }
  function takeOver(): void {
    const mine = leftBehind.filter(({ row }) => row.room_id === roomId)
    if (mine.length === 0) return
    leftBehind = leftBehind.filter(one => !mine.includes(one))
    show({ unsent: [...mine, ...lists.unsent] })
  }

  /** What an earlier visit could not send. */
  async function restore(): Promise<void> {
    const entries = (await outbox.read()).filter(({ id }) => !find(id) && !answered.has(id))
    if (!isOpen || entries.length === 0) return
    const toRow = (entry: OutboxEntry): Sending => {
      const { id, body, created_at, after = null, error = 'network_error' } = entry
      const reason = isDue(entry) ? {} : { error } // else see `isUndecided`
      const row: ChatRow = { ...ownMessage(id, body, created_at), state: 'failed', ...reason }
      return { row, after, outgoing: textOutgoing(body, after), isText: true }
    }
    show({ unsent: [...entries.map(toRow), ...lists.unsent] })
    for (const entry of entries) if (!isWanted(entry)) void outbox.drop(entry.id) // now the user knows
  }

  function isStuck(id: string): boolean {
    const row = find(id)?.row
    return row?.state === 'failed' && keepForRetry(row.error)
  }

  /** Once the room is joined: the texts that are still on the phone, one after another. */
  function resend(): Promise<void> {
    resent = resent.then(async () => {
      await restored
      const entries = (await outbox.read()).filter(entry => isDue(entry))
      for (const { id } of entries) inLine.add(id)
      show({}) // what an earlier visit has had its answer for is no longer among them
      for (const { id } of entries) {
        if (!socket?.connected || !isOpen) break
        inLine.delete(id)
        const waiting = find(id)
        if (waiting?.row.state === 'failed') await attempt(waiting)
        if (!isStuck(id)) continue
        clearTimeout(resending)
        if (isOpen) resending = setTimeout(resend, RETRY_MS)
        break // those behind it must not overtake it
      }
      if (inLine.size === 0) return
      inLine.clear()
      show({})
    })
    return resent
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
      if (!lists.sent.some(({ id }) => id === message.id)) add({ ...message, state: 'sent' })
      if (isJoined) wholeUpTo = message.created_at
      acknowledge(message.created_at)
      if (message.sender_id !== userId) return
      // its answer came too late: without another one it would be told as unsent an hour from now
      const hidden = covered(lists, userId)
      const late = lists.unsent.find(one => one.isText && isStuck(one.row.id) && hidden.has(one))
      if (late) void attempt(late)
    },
    'chat:message_updated': ({ id, ...part }) => changeRow(id, part),
    'chat:message_deleted': ({ message_ids }) => removeRows(message_ids),
    'chat:reaction': ({ message_id, user_id, emoji = null }) => setReaction(message_id, user_id, emoji),
    'chat:receipts'({ receipt }) {
      const others = state.get().receipts.filter(({ user_id }) => user_id !== receipt.user_id)
      change({ receipts: [...others, receipt] })
    },
    'chat:settings_updated'({ message_retention }) {
      const { room } = state.get()
      if (room) change({ room: { ...room, message_retention } })
    },
    'chat:cleared'() {
      forgetMessages({ sent: [] }) // what the user is just sending is none of those
    },
    chat_session_closed() {
      empty()
      change({ room: null })
      close()
    },
    'group:member_joined': ({ room }) => setRoom(room),
    'group:member_left': ({ room }) => (room ? setRoom(room) : close()),
    'group:member_kicked'({ user_id, room }) {
      if (user_id !== userId) {
        events['group:member_left']({ room_id: roomId, room })
        return
      }
      empty()
      change({ room: null, removed: true })
      close()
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
      const release = outbox.hold()
      const stopLeft = left.on(takeOver)
      takeOver()
      restored = restore()
      show({})
      return () => {
        isOpen = false
        stopLeft()
        leaveBehind()
        release()
        clearTimeout(resending)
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
      const newest = newestShown()
      if (isBack && newest && isJoined) acknowledge(newest)
    },

    sendText(body: string): void {
      const after = newestShown()
      begin(textOutgoing(body, after, true), true, after)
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
    /** What is written from now on goes out once how long messages are kept has been changed, or hasn't. */
    sendAfter(change: Promise<unknown>): void {
      const settled = change.catch(() => undefined)
      settling.set(roomId, settled)
    },
    changeRoom(part: Partial<ChatRoom>): void {
      const { room } = state.get()
      if (room) change({ room: { ...room, ...part } })
    },
    close,
    /** The user has deleted the chat, or wants nothing more of the other. */
    empty,

    async react({ id }: ChatRow, emoji: string): Promise<void> {
      if (!socket) return
      const shown = state.get().rows.find(row => row.id === id)
      const mine = { emoji: myReactionOf(shown?.reactions, userId) === emoji ? null : emoji }
      reacting.set(id, mine)
      show({})
      const answer = await reactWithAck(socket, { room_id: roomId, message_id: id, emoji })
      if (answer.ok) setReaction(id, userId, answer.emoji ?? null)
      if (reacting.get(id) !== mine) return // the user has thought again
      reacting.delete(id)
      show({}) // as the server has said last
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
