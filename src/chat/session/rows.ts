import type { ChatMessage } from '../../services/records/chat'
import type { Id, Iso } from '../../services/records/common'

export type SendState = 'sending' | 'sent' | 'failed'

/** A message as the chat shows it. What follows `state` never leaves the phone. */
export interface ChatRow extends ChatMessage {
  state: SendState
  /** Why it was not sent: a code of the server, or `media.` and the reason for refusing a photo or video. */
  error?: string
  /** The file on this phone that a photo, video or voice message was made from. */
  localUri?: string
}

/** A message of the user's that the server has not confirmed yet. */
export interface UnsentRow {
  row: ChatRow
  /** The newest message that was there when this one was written: the server's copy is younger. */
  after: Iso | null
  /** Of a file whose last attempt may have arrived all the same: when that was, by the server's clock. */
  failedAt?: number
}

export interface Lists<Sent extends ChatMessage = ChatMessage> {
  /** What the server has, by its time. */
  sent: readonly Sent[]
  /** In the order in which they were written. */
  unsent: readonly UnsentRow[]
  /** Messages of the user's that are known to be the copy of another row, and the ids which those rows had. */
  answered: ReadonlySet<Id>
}

export const HISTORY_PAGE_SIZE = 50
/** How many messages stay while new ones come; those that the user has loaded are never taken away. */
export const LIVE_WINDOW = 500

const SKEW_MS = 120_000
/** So long after it was written, a message has arrived or never will. */
export const LATE_MS = 600_000
/** What the server has received in full it may still look at when the line is gone. */
const STORING_MS = 30_000
/** Phone and server each measure a recording for themselves. */
const LENGTH_DIFFERS_MS = 1000

const inOrder = (a: Iso, b: Iso) => (a === b ? 0 : a < b ? -1 : 1)

export function mayHaveOlder(pageLength: number): boolean {
  return pageLength >= HISTORY_PAGE_SIZE
}

/** At the place of its time. Another one with the same id goes. */
export function withSent(sent: readonly ChatRow[], row: ChatRow): ChatRow[] {
  const others = sent.filter(({ id }) => id !== row.id)
  const before = others.findLastIndex(({ created_at }) => created_at <= row.created_at)
  others.splice(before + 1, 0, row)
  return others
}

/** What only this phone knows of a message outlives a fresh copy of it, and a copy that says nothing new is dropped. */
function refreshed(message: ChatMessage, shown: ChatRow | undefined): ChatRow {
  if (!shown) return { ...message, state: 'sent' }
  const { state, error, localUri } = shown
  const row = { ...message, state, ...(error && { error }), ...(localUri && { localUri }) }
  return JSON.stringify(row) === JSON.stringify(shown) ? shown : row
}

/** A page takes the place of what was shown of its time. `stays` tells what lies outside that. */
export function mergeHistory(
  sent: readonly ChatRow[],
  page: readonly ChatMessage[],
  stays: (row: ChatRow) => boolean,
): ChatRow[] {
  const shown = new Map(sent.map(row => [row.id, row]))
  const fetched = page.map(message => refreshed(message, shown.get(message.id)))
  const fetchedIds = new Set(page.map(({ id }) => id))
  const others = sent.filter(row => !fetchedIds.has(row.id) && stays(row))
  return [...others, ...fetched].sort((a, b) => inOrder(a.created_at, b.created_at))
}

function lengthOf({ media, voice }: ChatMessage): number {
  return media?.duration_ms ?? voice?.duration_ms ?? 0
}

/** Whether a message of the server may be the copy of one whose answer has not come: no message names its row. */
export function mayBeCopy(message: ChatMessage, { row, after, failedAt = Infinity }: UnsentRow): boolean {
  const isVideo = row.media?.kind === 'video' // made smaller on its way, and a camera doesn't say how large it is
  const looksAlike =
    message.body === row.body &&
    message.media?.kind === row.media?.kind &&
    (isVideo || message.media?.width === row.media?.width) &&
    (isVideo || message.media?.height === row.media?.height) &&
    !message.voice === !row.voice &&
    Math.abs(lengthOf(message) - lengthOf(row)) <= LENGTH_DIFFERS_MS
  if (!looksAlike) return false // dates take longer, and each message is held against each waiting text
  const lateMs = Date.parse(message.created_at) - Date.parse(row.created_at)
  const isYounger = after ? message.created_at > after : lateMs >= -SKEW_MS
  const isInTime = lateMs <= LATE_MS && Date.parse(message.created_at) <= failedAt + STORING_MS
  return isYounger && isInTime
}

/** Messages that may be the copy of a row that still waits. */
const unclaimed = ({ sent, answered }: Lists, userId: Id) =>
  sent.filter(one => one.sender_id === userId && one.kind !== 'system' && !answered.has(one.id))

const isText = ({ media, voice }: ChatMessage) => !media && !voice

/** Those of which a copy is shown. They are only hidden: what the server answers to the next attempt decides. */
function covered(lists: Lists, userId: Id): ReadonlySet<UnsentRow> {
  const hidden = new Set(lists.unsent.filter(({ row }) => lists.answered.has(row.id)))
  if (hidden.size === lists.unsent.length) return hidden
  for (const message of unclaimed(lists, userId)) {
    const alike = lists.unsent.filter(one => !hidden.has(one) && mayBeCopy(message, one))
    const copied =
      alike.find(({ row }) => row.state === 'sending') ?? (isText(message) ? alike[0] : undefined)
    if (copied) hidden.add(copied)
  }
  return hidden
}

/**
 * The server's copy of one that has certainly arrived. Texts that look alike are alike; of files there have to be as
 * many copies as there are that they could be of: everything that may be there without an answer.
 */
export function copyOf(one: UnsentRow, lists: Lists): ChatMessage | undefined {
  const { row } = one
  const copies = unclaimed(lists, row.sender_id).filter(message => mayBeCopy(message, one))
  if (isText(row)) return copies[0]
  const mayBeThere = ({ row, failedAt }: UnsentRow) =>
    !lists.answered.has(row.id) && (row.state === 'sending' || failedAt !== undefined)
  const rivals = lists.unsent.filter(
    other => mayBeThere(other) && copies.some(message => mayBeCopy(message, other)),
  )
  return mayBeThere(one) && copies.length >= rivals.length ? copies[0] : undefined
}

/** What an earlier visit could not send, and nothing has tried since: it may have arrived, which only the history tells. */
export function isUndecided({ state, error }: ChatRow): boolean {
  return state === 'failed' && !error
}

/** What the user has just sent, or sent again. What the app tries again by itself keeps the reason until it is there. */
export const isJustWritten = ({ state, error }: ChatRow): boolean => state === 'sending' && !error

/** Oldest first. What failed stands where it was written, what has just been written below everything. */
export function shownRows(lists: Lists<ChatRow>, userId: Id): ChatRow[] {
  const hidden = covered(lists, userId)
  const waiting = lists.unsent.filter(one => !hidden.has(one))
  const written = waiting.filter(({ row }) => isJustWritten(row))
  const failed = waiting
    .filter(one => !written.includes(one))
    .map(({ row, after }) => ({ row, at: after ?? row.created_at })) // null: before the history was there
  const placed = [...lists.sent.map(row => ({ row, at: row.created_at })), ...failed]
  if (failed.length > 0) placed.sort((a, b) => inOrder(a.at, b.at))
  return [...placed, ...written].map(({ row }) => row)
}
