import { router } from 'expo-router'
import { t } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { appState } from '../../platform/appState'
import type { Stop } from '../../platform/once'
import { chatApi, joinApi } from '../../services/api'
import { createBus } from '../../services/bus'
import { codeOf } from '../../services/client'
import { invalidateRecentGets } from '../../services/recentGets'
import type { ChatMessage } from '../../services/records/chat'
import type { Id, Iso } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { requestSupport, wantsSupport } from '../../services/wellbeing'
import { reconnectCatchUpDelay } from '../../shell/realtime/reconnect'
import { type AppSocket, emitWithAck } from '../../shell/realtime/socket'
import { openRoute } from '../../ui/openRoute'
import { DEDUPE_MS, showError } from '../../ui/popups'
import { refusalOf, uploadMedia } from '../media/mediaUploads'
import { discardTemp } from '../media/pickedMedia'
import { activeChatRoom } from '../unread/onScreen'
import { serverClock } from './expiry'
import {
  addUnsent,
  changeUnsent,
  discardUnsent,
  dropUnsent,
  findUnsent,
  isDue,
  isFileGone,
  isOpen,
  isVoice,
  newRow,
  onUnsentChanged,
  type Room,
  restoreUnsent,
  roomOf,
  roomsOf,
  type SendOutcome,
  textsIn,
  type Unsent,
  type Upload,
  unsentIn,
} from './outbox'
import { keepForRetry, reasonText } from './reasons'
import { type ChatRow, copyOf, isUndecided, LATE_MS } from './rows'

/** The line stands, but the server doesn't take a text yet. */
const RETRY_MS = 30_000
/** Whatever else is sent now would be refused, too. */
const BUSY = new Set(['rate_limited', 'service_busy'])

/** Messages that are known to be the copy of a row of the user's, and the ids which those rows had. */
export const answered = new Set<Id>()
/** Rooms in which it is being changed how long messages are kept. */
const retentionChanges = new Map<Id, Promise<unknown>>()
/** The chat to which the last popup leads. */
let toldOf: Id | null = null
onSignOut(() => {
  answered.clear()
  retentionChanges.clear()
  toldOf = null
})

const outcomes = createBus<[one: Unsent, outcome: SendOutcome]>()
/** Calls back when something has arrived, or was refused. */
export const onOutcome = outcomes.on

let messageCount = 0

/** Its row is there at once, and stays with its reason when it fails. `after` is the newest message in the room. */
export function send(room: Room, content: string | Upload, after: Iso | null): void {
  messageCount += 1
  const id = `local-${Date.now()}-${messageCount}`
  const upload = typeof content === 'string' ? undefined : content
  const one = { row: newRow(room, id, content, serverClock.iso()), triedAt: Date.now(), after, upload }
  if (!upload) putBackInLine(room) // those that were written before go first
  addUnsent(one)
  if (upload) void sendUpload(one, upload)
}

/** The same again, under the same id. */
export function retry(id: string): void {
  const one = findUnsent(id)
  if (one?.row.state !== 'failed') return
  const { upload } = one
  if (!upload) putBackInLine(roomOf(one))
  const row = { state: 'sending', error: undefined, created_at: serverClock.iso() } as const
  changeUnsent([one], row, { triedAt: Date.now(), isGivenUp: false, failedAt: undefined })
  if (upload) void sendUpload(one, upload)
}

/** What is written from now on goes out once how long messages are kept has been changed, or hasn't. */
export function sendAfter(roomId: Id, change: Promise<unknown>): void {
  const settled = change.catch(() => undefined)
  retentionChanges.set(roomId, settled)
}

function arrived(one: Unsent, message: ChatMessage): void {
  answered.add(one.row.id).add(message.id)
  invalidateRecentGets() // no event tells that there is a newer message
  outcomes.emit(one, { ok: true, message })
  dropUnsent([one])
  if (one.upload && !isVoice(one.upload)) discardTemp(one.upload) // what was said is played from its file
}

/** Whoever has left the app is told of a file at its next start, too: it may end before they are back. */
const isTold = ({ upload }: Unsent) => !upload || appState() === 'active'

/** It goes out no more by itself. */
function giveUp(one: Unsent, error: string): void {
  const room = roomOf(one)
  if (error === 'room_not_found' && !isOpen(room)) discardUnsent([one])
  else changeUnsent([one], { state: 'failed', error }, { isGivenUp: isTold(one) })
  outcomes.emit(one, { ok: false, error })
  tell(room, error)
}

/**
 * Files during whose upload the app has ended: from now on their user has a day to send them. One that did arrive can't
 * be told from others of its size, but the server knows its id, and so it is never there twice.
 */
function giveUpUploads(room: Room): void {
  for (const one of unsentIn(room)) {
    if (!one.upload || !isUndecided(one.row)) continue
    changeUnsent([one], {}, { triedAt: Date.now() })
    giveUp(one, isFileGone(one.upload) ? 'media.corrupt' : 'network_error')
  }
}

/** An open chat says it itself, unless another one lies above. A popup stands for all that has failed in one chat. */
function tell(room: Room, error: string): void {
  const { roomId } = room
  const seen = activeChatRoom()
  if (isOpen(room) && [null, roomId].includes(seen)) {
    if (seen) announce(reasonText(t, error)) // it stands below the message, where nobody listens
    return
  }
  const isMine = sessionGuard()
  const open = () => openRoute(router, { pathname: '/chat/[id]', params: { id: roomId } })
  const action = error === 'room_not_found' ? undefined : { label: t('join.openChat'), onPress: open }
  if (showError(reasonText(t, error), action)) toldOf = roomId
  else if (toldOf !== roomId) setTimeout(() => isMine() && tell(room, error), DEDUPE_MS) // it was said of another
}

// Photos, videos and voice messages: each by itself, and again only when its user says so

async function sendUpload(one: Unsent, upload: Upload): Promise<void> {
  const isMine = sessionGuard()
  const room = roomOf(one)
  const { roomId } = room
  const { id } = one.row
  const isWanted = () => isMine() && findUnsent(id) !== undefined // its chat may have been deleted
  const attempt = () =>
    isVoice(upload)
      ? chatApi.sendVoice(roomId, upload, id)
      : uploadMedia(roomId, upload, isWanted, media => {
          if (media !== upload) changeUnsent([one], {}, { upload: media }) // another attempt doesn't do it again
          return chatApi.sendMedia(roomId, media, id)
        })
  await retentionChanges.get(roomId)
  if (!isWanted()) return
  const outcome = await attempt().then(
    (reply): SendOutcome => ({ ok: true, ...reply }),
    (error): SendOutcome => {
      const refusal = isVoice(upload) ? null : refusalOf(error)
      return { ok: false, error: refusal ?? codeOf(error) ?? 'network_error' }
    },
  )
  const tried = findUnsent(id)
  if (!tried || !isMine()) return
  if (outcome.ok) return arrived(tried, outcome.message)

  const { error = 'unknown_error' } = outcome
  if (!keepForRetry(error)) {
    answered.delete(id) // what came was no copy, but sent from another phone: the server knows its own by their ids
    return giveUp(tried, error)
  }
  changeUnsent([one], { state: 'failed', error }, { failedAt: serverClock.now() })
  const page = isOpen(room) ? null : await joinApi.messages(roomId).catch(() => null)
  settleUploads(room, page?.messages ?? [])
  if (findUnsent(id)?.row.state !== 'failed' || !isMine()) return
  changeUnsent([one], {}, { isGivenUp: isTold(one) })
  tell(room, error)
}

/** Those of which the server has a copy have arrived, though no answer has said so. */
export function settleUploads(room: Room, sent: readonly ChatMessage[]): void {
  const unsent = unsentIn(room).filter(one => one.upload)
  for (const one of unsent) {
    const copy = copyOf(one, { sent, unsent, answered })
    if (copy) answered.add(one.row.id).add(copy.id)
  }
  discardUnsent(unsent.filter(({ row }) => row.state === 'failed' && answered.has(row.id)))
}

// Texts: in their order, and again until they have arrived

/** Those that have failed, as they may get through now. */
export function putBackInLine(room: Room): void {
  const row = { state: 'sending', created_at: serverClock.iso() } as const
  changeUnsent(textsIn(room, 'failed').filter(isDue), row, isOpen(room) ? { triedAt: Date.now() } : {})
}

/** Texts of which the server has a copy, but whose answers didn't come, go out again: it then says that it has them. */
export function askAgain(room: Room, sent: readonly ChatMessage[]): void {
  const failed = unsentIn(room).filter(one => one.hasFailed && !one.isGivenUp && !one.isThere && isDue(one))
  if (failed.length === 0) return
  const bodies = new Set(failed.map(({ row }) => row.body))
  const alike = sent.filter(({ body }) => bodies.has(body)) // there may be thousands, and this runs at each change
  const there = failed.filter(one => copyOf(one, { sent: alike, unsent: [], answered }))
  changeUnsent(there, { state: 'sending' }, { isThere: true })
}

/** For as long as this connection is the user's. */
export function sendTexts(socket: AppSocket, userId: Id, loadPage = joinApi.messages): Stop {
  const isMine = sessionGuard()
  /** Texts whose answers have not come. */
  const asked = new Set<Id>()
  let isRead = false
  let isStopped = false
  let timer: ReturnType<typeof setTimeout> | undefined

  /** New ones don't wait for each other's answers. What has failed before may fail again: those behind it wait. */
  function sendNext(): void {
    if (!isRead) return
    for (const room of roomsOf(userId)) {
      for (const text of textsIn(room, 'sending')) {
        if (!asked.has(text.row.id)) void sendText(text)
        if (text.hasFailed && !text.isThere) break
      }
    }
  }

  async function sendText(text: Unsent): Promise<void> {
    const { id, room_id } = text.row
    asked.add(id)
    await retentionChanges.get(room_id)
    const isWanted = !isStopped && isMine() && findUnsent(id) // its chat may have been deleted
    const answer = isWanted ? await ask(text.row) : null
    if (answer && isMine()) take(text, answer)
    asked.delete(id)
    if (answer) sendNext() // it may be in line again already
  }

  async function ask({ id, body, room_id }: ChatRow): Promise<SendOutcome> {
    if (!socket.connected) return { ok: false, error: 'network_error' } // it would keep the text until the next line
    const answer = await emitWithAck(socket, 'chat:send', { room_id, body: body ?? '', client_id: id })
    if (answer.ok && wantsSupport(answer)) requestSupport()
    return answer
  }

  function take(text: Unsent, answer: SendOutcome): void {
    if (answer.ok) {
      arrived(text, answer.message)
      return
    }
    if (!findUnsent(text.row.id)) return // its chat was deleted or left: nobody waits for it
    const { error = 'unknown_error' } = answer
    if (!keepForRetry(error)) {
      giveUp(text, error)
      return
    }
    const isForAll = !socket.connected || BUSY.has(error)
    const behind = textsIn(roomOf(text), 'sending').filter(({ row }) => !asked.has(row.id))
    changeUnsent([text, ...(isForAll ? behind : [])], { state: 'failed', error }, { hasFailed: true })
    sendAllIn(RETRY_MS)
  }

  /** Too old to go out. Perhaps only their answers were lost. All at once: their user is told once. */
  async function giveUpLate(room: Room): Promise<void> {
    const late = textsIn(room, 'failed').filter(one => !isDue(one))
    const pages = await Promise.all(late.map(({ row }) => pageOf(row)))
    if (!isMine()) return
    for (const [i, text] of late.entries()) {
      const page = pages[i]
      if (!page) sendAllIn(RETRY_MS)
      if (!page || !textsIn(room, 'failed').includes(text)) continue // its user has tried again, or deleted the chat
      const message = copyOf(text, { sent: page.messages, unsent: [], answered })
      if (message) arrived(text, message)
      else giveUp(text, 'network_error')
    }
  }

  /** Where it would be; others may have written a lot since. Null: the server doesn't say yet. */
  function pageOf({ room_id, created_at }: ChatRow): Promise<{ messages: ChatMessage[] } | null> {
    const until = new Date(Date.parse(created_at) + LATE_MS).toISOString()
    const nothing = (error: unknown) => (keepForRetry(codeOf(error) ?? undefined) ? null : { messages: [] })
    return loadPage(room_id, until).catch(nothing)
  }

  async function sendAll(): Promise<void> {
    if (!(await restoreUnsent(userId))) sendAllIn(RETRY_MS)
    const rooms = roomsOf(userId)
    rooms.forEach(putBackInLine)
    rooms.forEach(giveUpUploads)
    for (const room of rooms) await giveUpLate(room)
  }
  function sendAllIn(ms: number): void {
    if (!socket.connected || isStopped) return
    timer ??= setTimeout(() => {
      timer = undefined
      void sendAll()
    }, ms)
  }

  function onConnect(): void {
    clearTimeout(timer)
    timer = undefined
    sendAllIn(reconnectCatchUpDelay(1, Math.random())) // all phones lose a server that restarts at the same moment
  }
  socket.on('connect', onConnect)
  const stopSending = onUnsentChanged(sendNext)
  void restoreUnsent(userId).then(() => {
    isRead = true
    // what was written meanwhile comes after what an earlier run of the app could not send
    for (const room of roomsOf(userId)) if (textsIn(room, 'sending').length > 0) putBackInLine(room)
    sendNext()
    onConnect()
  })
  return () => {
    isStopped = true
    clearTimeout(timer)
    stopSending()
    socket.off('connect', onConnect)
  }
}
