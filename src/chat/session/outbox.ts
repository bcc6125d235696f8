import { storage } from '../../platform/storage'
import { parseJson } from '../../services/parseJson'
import type { Id, Iso } from '../../services/records/common'
import type { Answer } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { forgetDraft } from './drafts'
import { keepForRetry } from './reasons'
import type { ChatRow, UnsentRow } from './rows'

/** A chat, as that user has it. */
export interface Room {
  roomId: Id
  userId: Id
}

/** The server's copy of the message, or why there is none. */
export type SendOutcome = Answer<'chat:send'> | { ok: false; error?: string }

/** What a photo, video or voice message has beside its row. */
export interface Upload {
  /** One attempt. What it throws counts as a refusal with that error's code. */
  post(clientId: string): Promise<SendOutcome>
  /** The row goes on with `localUri` after it was sent. */
  keepsFile?: boolean
  /** Deletes what the app has made for it, when no attempt has done so and there will be no other one. */
  discard?(): void
}

/** What the server has not confirmed. While its row says `sending`, it is on its way or in line. */
export interface Unsent extends UnsentRow {
  /** The latest attempt that its user has seen, by the phone's clock: the server's isn't known when the app starts. */
  triedAt: number
  /** Texts have none: they go out again by themselves, and outlive the app. */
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
const KEPT_MS = 24 * DUE_MS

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

/** Those in which something waits. */
export function roomsOf(userId: Id): Room[] {
  const own = unsent.get().filter(({ row }) => row.sender_id === userId)
  return [...new Set(own.map(({ row }) => row.room_id))].map(roomId => ({ roomId, userId }))
}

export function addUnsent(one: Unsent): void {
  unsent.set([...unsent.get(), one])
  void storeTexts(roomOf(one))
}

/** They are all in one room. */
function replace(ones: readonly Unsent[], by: (one: Unsent) => Unsent[]): void {
  const [first] = ones
  if (!first) return
  const ids = new Set(ones.map(({ row }) => row.id))
  unsent.set(unsent.get().flatMap(one => (ids.has(one.row.id) ? by(one) : one)))
  void storeTexts(roomOf(first))
}

export const changeUnsent = (ones: readonly Unsent[], row: Partial<ChatRow>, more?: Partial<Unsent>) =>
  replace(ones, one => [{ ...one, ...more, row: { ...one.row, ...row } }])

export const dropUnsent = (ones: readonly Unsent[]) => replace(ones, () => [])

/** With the files that the app has made for them: nobody will need those. */
export function discardUnsent(ones: readonly Unsent[]): void {
  dropUnsent(ones)
  for (const { upload } of ones) upload?.discard?.()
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
  const untried = unsentIn(room).filter(one => !one.upload && !one.isGivenUp && one.row.state === 'failed')
  changeUnsent(untried, { error: undefined }) // see `isUndecided`
  void storeTexts(room) // without those that were refused: now they are seen
  return () => {
    open.delete(room)
    if (!isOpen(room)) discardUnsent(unsentIn(room).filter(one => !isWanted(one)))
  }
}

// On the phone

/** A text as it is kept there. */
interface StoredText {
  /** The client id of every attempt. */
  id: string
  body: string
  /** See `triedAt`. */
  created_at: Iso
  /** See `UnsentRow`. */
  after?: Iso | null
  /** Of one that was given up. */
  error?: string
}

const prefixOf = (userId: Id) => `mevra.chatOutbox:${userId}:`

/** A full storage keeps no text from being sent. */
async function storeTexts(room: Room): Promise<void> {
  const isMine = sessionGuard()
  const isRead = await restoreTexts(room.userId)
  if (!isRead || !isMine()) return // it would overwrite what is still to be read, or the phone has forgotten the account
  const key = prefixOf(room.userId) + room.roomId
  const kept = unsentIn(room).filter(one => !one.upload && (isWanted(one) || !isOpen(room)))
  const texts = kept.map(({ row: { id, body, error }, triedAt, after, isGivenUp }) => {
    return { id, body, created_at: new Date(triedAt).toISOString(), after, ...(isGivenUp && { error }) }
  })
  const stored = texts.length > 0 ? storage.set(key, JSON.stringify(texts)) : storage.remove(key)
  await stored.catch(() => undefined)
}

function isStoredText(value: unknown): value is StoredText {
  const { id, body, created_at, error = '' } = Object(value)
  const areTexts = [id, body, created_at, error].every(field => typeof field === 'string')
  return areTexts && !Number.isNaN(Date.parse(created_at))
}

/** What earlier runs of the app could not send is read once. False: it could not be, and the next one may get through. */
export function restoreTexts(userId: Id): Promise<boolean> {
  const reading = restored.get(userId) ?? readTexts(userId)
  restored.set(userId, reading)
  return reading
}

async function readTexts(userId: Id): Promise<boolean> {
  const isMine = sessionGuard()
  const prefix = prefixOf(userId)
  async function textsAt(key: string): Promise<Unsent[]> {
    const stored = parseJson((await storage.get(key)) ?? '')
    const texts = Array.isArray(stored) ? stored.filter(isStoredText) : []
    return texts.map(({ id, body, created_at, after = null, error }) => {
      const row = newRow({ roomId: key.slice(prefix.length), userId }, id, body, created_at)
      const triedAt = Date.parse(created_at)
      return { row: { ...row, state: 'failed', error }, triedAt, after, hasFailed: true, isGivenUp: !!error }
    })
  }
  try {
    const keys = (await storage.keys()).filter(key => key.startsWith(prefix))
    const texts = (await Promise.all(keys.map(textsAt))).flat()
    if (isMine()) unsent.set([...texts, ...unsent.get()])
    return true
  } catch {
    if (isMine()) restored.delete(userId)
    return false
  }
}

export const newRow = ({ roomId, userId }: Room, id: string, body: string, created_at: Iso): ChatRow => ({
  id,
  room_id: roomId,
  sender_id: userId,
  body,
  created_at,
  edited_at: null,
  deleted_at: null,
  expires_at: null,
  state: 'sending',
})
