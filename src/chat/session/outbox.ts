import { appState } from '../../platform/appState'
import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id, Iso } from '../../services/records/common'
import type { Answer } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { discardTemp, localFileSize, type PickedMedia } from '../media/pickedMedia'
import type { VoiceClip } from '../voice/voiceClip'
import { forgetDraft } from './drafts'
import { keepForRetry } from './reasons'
import type { ChatRow, SendState, UnsentRow } from './rows'

/** A chat, as that user has it. */
export interface Room {
  roomId: Id
  userId: Id
}

/** The server's copy of the message, or why there is none. */
export type SendOutcome = Answer<'chat:send'> | { ok: false; error?: string }

/** A photo, video or voice message, as it goes out. */
export type Upload = PickedMedia | VoiceClip

export const isVoice = (upload: Upload): upload is VoiceClip => 'transcript' in upload

/** What the server has not confirmed. While its row says `sending`, it is on its way or in line. */
export interface Unsent extends UnsentRow {
  /** The latest attempt that its user has seen, by the phone's clock: the server's isn't known when the app starts. */
  triedAt: number
  /** Texts have none, and go out again by themselves. */
  upload?: Upload
  /** A text that may fail again: those behind it wait for its answer. */
  hasFailed?: boolean
  /** A text that came back before its answer: nothing waits for that any more. */
  isThere?: boolean
  /** It goes out no more by itself, and its user has been told. */
  isGivenUp?: boolean
}

/** What could not be sent within the hour would surprise both sides. */
const DUE_MS = 3_600_000
/** For so long the user may still want to send it themselves. */
export const KEPT_MS = 24 * DUE_MS

const ageOf = ({ triedAt }: Unsent) => Date.now() - triedAt

/** Whether it may still go out by itself. */
export const isDue = (one: Unsent) => ageOf(one) < DUE_MS

/** Whether it is worth keeping once its user has seen that it wasn't sent. */
const isWanted = (one: Unsent) => keepForRetry(one.row.error) && ageOf(one) < KEPT_MS

/** Of all chats, in the order in which they were written. */
const unsent = createStore<readonly Unsent[]>([])
export const onUnsentChanged = unsent.subscribe
/** By account: whether what earlier runs of the app could not send is among them. */
const restored = new Map<Id, Promise<boolean>>()
onSignOut(() => {
  unsent.reset()
  restored.clear()
})

export const findUnsent = (id: string) => unsent.get().find(({ row }) => row.id === id)

export const roomOf = ({ row }: Unsent): Room => ({ roomId: row.room_id, userId: row.sender_id })

export const unsentIn = ({ roomId, userId }: Room) =>
  unsent.get().filter(({ row }) => row.room_id === roomId && row.sender_id === userId)

/** Texts that nobody has given up yet. */
export const textsIn = (room: Room, state: SendState) =>
  unsentIn(room).filter(one => !one.upload && !one.isGivenUp && one.row.state === state)

/** Those in which something waits. */
export function roomsOf(userId: Id): Room[] {
  const own = unsent.get().filter(({ row }) => row.sender_id === userId)
  return [...new Set(own.map(({ row }) => row.room_id))].map(roomId => ({ roomId, userId }))
}

export function addUnsent(one: Unsent): void {
  unsent.set([...unsent.get(), one])
  void storeUnsent(roomOf(one))
}

/** They are all in one room. */
function replace(ones: readonly Unsent[], by: (one: Unsent) => Unsent[]): void {
  const [first] = ones
  if (!first) return
  const ids = new Set(ones.map(({ row }) => row.id))
  unsent.set(unsent.get().flatMap(one => (ids.has(one.row.id) ? by(one) : one)))
  void storeUnsent(roomOf(first))
}

export const changeUnsent = (ones: readonly Unsent[], row: Partial<ChatRow>, more?: Partial<Unsent>) =>
  replace(ones, one => [{ ...one, ...more, row: { ...one.row, ...row } }])

export const dropUnsent = (ones: readonly Unsent[]) => replace(ones, () => [])

/** With the files that the app has made for them: nobody will need those. */
export function discardUnsent(ones: readonly Unsent[]): void {
  dropUnsent(ones)
  for (const { upload } of ones) if (upload) discardTemp(upload)
}

/** For a chat that was deleted or left, or is over: a text that still went out would bring it back. */
export function forgetUnsent(room: Room): void {
  discardUnsent(unsentIn(room))
  forgetDraft(room.roomId)
}

const open = new Set<Room>()

/** Whether the user has that chat open: what becomes of its messages is told there, then. */
export const isOpen = ({ roomId, userId }: Room) =>
  [...open].some(room => room.roomId === roomId && room.userId === userId)

export function openRoom({ roomId, userId }: Room): () => void {
  const room = { roomId, userId }
  open.add(room)
  changeUnsent(textsIn(room, 'failed'), { error: undefined }) // see `isUndecided`
  void storeUnsent(room) // without those that were refused: now they are seen
  return () => {
    open.delete(room)
    if (!isOpen(room)) discardUnsent(unsentIn(room).filter(one => !isWanted(one)))
  }
}

// On the phone

/** A message as it is kept there. */
interface Stored {
  /** The client id of every attempt. */
  id: string
  body: string
  upload?: Upload
  /** See `triedAt`. */
  created_at: Iso
  /** See `UnsentRow`. */
  after?: Iso | null
  /** Of one that was given up. */
  error?: string
}

const prefixOf = (userId: Id) => `mevra.chatOutbox:${userId}:`

/** A full storage keeps nothing from being sent. */
async function storeUnsent(room: Room): Promise<void> {
  const isMine = sessionGuard()
  const isRead = await restoreUnsent(room.userId)
  if (!isRead || !isMine()) return // it would overwrite what is still to be read, or the phone has forgotten the account
  const key = prefixOf(room.userId) + room.roomId
  const isSeen = isOpen(room) && appState() === 'active'
  const kept = unsentIn(room).filter(one => isWanted(one) || !isSeen)
  const all = kept.map(({ row: { id, body, error }, triedAt, after, isGivenUp, upload }) => {
    const created_at = new Date(triedAt).toISOString()
    return { id, body, created_at, after, upload, ...(isGivenUp && { error }) }
  })
  const stored = all.length > 0 ? storage.set(key, JSON.stringify(all)) : storage.remove(key)
  await stored.catch(() => undefined)
}

function isStored(value: unknown): value is Stored {
  const { id, body, created_at, error = '', upload } = Object(value)
  const areTexts = [id, body, created_at, error].every(field => typeof field === 'string')
  const triedAt = Date.parse(created_at)
  // once its user has been told that it wasn't sent, it is of use for a day, and only with its file
  const isOver = upload && error && (Date.now() - triedAt >= KEPT_MS || isFileGone(upload))
  const isFile = typeof upload?.uri === 'string'
  return areTexts && !Number.isNaN(triedAt) && (!upload || isFile) && !isOver
}

/** The phone may have cleared it away. */
export const isFileGone = (upload: Upload) => localFileSize(upload.uri) === null

/** What earlier runs of the app could not send is read once. False: it could not be, and the next one may get through. */
export function restoreUnsent(userId: Id): Promise<boolean> {
  const reading = restored.get(userId) ?? readUnsent(userId)
  restored.set(userId, reading)
  return reading
}

/** Whether something waits that goes out from a file of an earlier run. */
export async function needsFiles(userId: Id): Promise<boolean> {
  return !(await restoreUnsent(userId)) || unsent.get().some(({ upload }) => upload)
}

async function readUnsent(userId: Id): Promise<boolean> {
  const isMine = sessionGuard()
  const prefix = prefixOf(userId)
  async function unsentAt(key: string): Promise<Unsent[]> {
    const stored = parseJson(await storage.get(key))
    const all = Array.isArray(stored) ? stored.filter(isStored) : []
    return all.map(({ id, body, created_at, after = null, error, upload }) => {
      const row = newRow({ roomId: key.slice(prefix.length), userId }, id, upload ?? body, created_at)
      const attempt = upload ? { upload } : { hasFailed: true }
      const triedAt = Date.parse(created_at)
      return { row: { ...row, state: 'failed', error }, triedAt, after, isGivenUp: !!error, ...attempt }
    })
  }
  try {
    const keys = (await storage.keys()).filter(key => key.startsWith(prefix))
    const earlier = (await Promise.all(keys.map(unsentAt))).flat()
    if (isMine()) unsent.set([...earlier, ...unsent.get()])
    for (const key of keys) void storeUnsent({ roomId: key.slice(prefix.length), userId }) // without what is over
    return true
  } catch {
    if (isMine()) restored.delete(userId)
    return false
  }
}

/** What of a file is seen before the server has it. */
function shownOf(upload: Upload): Pick<ChatRow, 'body' | 'media' | 'voice' | 'localUri'> {
  const { uri: localUri, durationMs } = upload
  if (isVoice(upload)) return { body: '🎤', voice: { duration_ms: Math.round(upload.durationMs) }, localUri }
  const { kind, width, height } = upload
  const media = { kind, width, height, ...(durationMs && { duration_ms: durationMs }) }
  return { body: kind === 'video' ? '🎬' : '📷', media, localUri }
}

export const newRow = (
  { roomId, userId }: Room,
  id: string,
  content: string | Upload,
  created_at: Iso,
): ChatRow => ({
  id,
  room_id: roomId,
  sender_id: userId,
  ...(typeof content === 'string' ? { body: content } : shownOf(content)),
  created_at,
  edited_at: null,
  deleted_at: null,
  expires_at: null,
  state: 'sending',
})
