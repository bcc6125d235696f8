import { router } from 'expo-router'
import { t } from '../../i18n/i18n'
import type { Stop } from '../../platform/once'
import { joinApi } from '../../services/api'
import { createBus } from '../../services/bus'
import { codeOf, invalidateRecentGets } from '../../services/client'
import type { Id } from '../../services/records/common'
import type { Answer } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { requestSupport, wantsSupport } from '../../services/signals'
import { reconnectCatchUpDelay } from '../../shell/realtime/reconnect'
import { type AppSocket, emitWithAck } from '../../shell/realtime/socket'
import { openRoute } from '../../ui/openRoute'
import { showError } from '../../ui/popups'
import { createOutbox, isDue, keepForRetry, type OutboxEntry, onReleased, roomsWithTexts } from './outbox'
import { reasonText } from './reasons'
import { LATE_MS, mayBeCopy } from './rows'

/** The line stands, but the server doesn't take a text yet. */
export const RETRY_MS = 30_000

/** See `Lists`. For all visits: an answer that comes late tells the one that has sent, while another shows the row. */
export const answered = new Set<Id>()
onSignOut(() => answered.clear())

const sent = createBus<[]>()
/** Calls back when texts have gone out of chats that nobody has open. */
export const onTextsSent = sent.on

/** Each attempt has the same id, by which the server knows a repeat. */
export async function postText(
  line: AppSocket,
  roomId: Id,
  { id, body }: Pick<OutboxEntry, 'id' | 'body'>,
): Promise<Answer<'chat:send'>> {
  const answer = await emitWithAck(line, 'chat:send', { room_id: roomId, body, client_id: id })
  if (answer.ok && wantsSupport(answer)) requestSupport()
  return answer
}

/**
 * Tells that a text won't be sent, wherever the user is. Its chat shows which one, and others that `isTold` stands for.
 * False: the same has just been told of another chat, so this one has to wait.
 */
export async function giveUp(
  userId: Id,
  roomId: Id,
  text: OutboxEntry,
  error?: string,
  isTold = false,
): Promise<boolean> {
  const outbox = createOutbox(userId, roomId)
  if (outbox.isHeld()) return true // whoever sends from this chat now tries it again, and tells it there
  const isOver = error === 'room_not_found'
  const open = () => openRoute(router, { pathname: '/chat/[id]', params: { id: roomId } })
  const action = isOver ? undefined : { label: t('join.openChat'), onPress: open }
  if (!isTold && !showError(reasonText(t, error), action)) return false
  await (isOver ? outbox.drop(text.id) : outbox.keep({ ...text, error: error ?? 'unknown_error' }))
  return true
}

/**
 * Sends what was still waiting when its chat was left, or when the app ended. A chat that is open does it itself, and
 * shows what becomes of it.
 */
export function sendUnsentTexts(socket: AppSocket, userId: Id, loadPage = joinApi.messages): Stop {
  const isMine = sessionGuard()
  let stopped = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let last = Promise.resolve()

  /** For what may go out no more: perhaps only its answer was lost. Null: the server doesn't say yet. */
  async function lookFor(roomId: Id, text: OutboxEntry): Promise<Answer<'chat:send'> | null> {
    const until = new Date(Date.parse(text.created_at) + LATE_MS).toISOString() // others may have written a lot since
    const isPassing = (error: unknown) => keepForRetry(codeOf(error) ?? undefined)
    const page = await loadPage(roomId, until).catch(error => (isPassing(error) ? null : { messages: [] }))
    if (!page) return null
    const message = page.messages.find(
      one =>
        one.sender_id === userId &&
        !answered.has(one.id) &&
        mayBeCopy(one, { row: text, after: text.after ?? null }),
    )
    return message ? { ok: true, message } : { ok: false, error: 'network_error' }
  }

  /** One after another; those behind one that has to wait wait, too. False: some still do. */
  async function sendThoseOf(roomId: Id): Promise<boolean> {
    const outbox = createOutbox(userId, roomId)
    const done = new Set<string>() // a full storage may keep them
    let isTold = false
    while (!outbox.isHeld()) {
      const text = (await outbox.read()).find(({ id, error }) => !error && !done.has(id))
      if (!text) return true
      if (stopped || !isMine() || !socket.connected) return false
      done.add(text.id)
      const isLate = !isDue(text)
      const answer = await (isLate ? lookFor(roomId, text) : postText(socket, roomId, text))
      if (!answer || !isMine()) return false
      if (answer.ok) {
        answered.add(text.id).add(answer.message.id)
        await outbox.drop(text.id)
        invalidateRecentGets() // no event tells that there is a newer message
        sent.emit()
      } else if (!isLate && keepForRetry(answer.error)) {
        return false
      } else {
        isTold = await giveUp(userId, roomId, text, answer.error, isTold)
        if (!isTold) return false
      }
    }
    return true
  }

  async function send(): Promise<void> {
    let isDone = true
    for (const roomId of await roomsWithTexts(userId)) {
      if (!(await sendThoseOf(roomId))) isDone = false
    }
    if (!isDone && !timer && !stopped && socket.connected) sendIn(RETRY_MS)
  }
  function sendIn(ms: number): void {
    clearTimeout(timer)
    timer = setTimeout(() => {
      timer = undefined
      last = last.then(send)
    }, ms)
  }

  // all phones lose a server that restarts at the same moment
  const onConnect = () => sendIn(reconnectCatchUpDelay(1, Math.random()))
  socket.on('connect', onConnect)
  if (socket.connected) onConnect()
  const stopReleased = onReleased(() => sendIn(0))
  return () => {
    stopped = true
    clearTimeout(timer)
    socket.off('connect', onConnect)
    stopReleased()
  }
}
