import { t } from '../../i18n/i18n'
import { messageApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import { keepText, keptText } from '../../services/keptTexts'
import type { Id } from '../../services/records/common'
import { containsSecret } from '../../services/redact'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore, type Store } from '../../services/store'
import { showError } from '../../ui/popups'
import type { Direction } from '../../ui/textDirection'
import { canEditMessage } from '../session/messageRules'
import type { RoomSession } from '../session/roomSession'
import type { ChatRow } from '../session/rows'
import { composerDirection, MESSAGE_MAX_LENGTH, withDirectionMark } from './composerText'

export interface ComposerState {
  text: string
  /** Null while nothing is written: the next text begins as the language does. */
  direction: Direction | null
  /** The message that is being changed, as it was; and what was being written before. */
  editing: { row: ChatRow; draft: string } | null
}

/** What is being written in each room; it waits there for the user to come back, also after the app has ended. */
const drafts = new Map<Id, Store<ComposerState>>()
onSignOut(() => drafts.clear())

const keyOf = (roomId: Id) => `mevra.chatDraft:${roomId}`

/** From now on this is what the user is writing there. */
function keepDraft(roomId: Id, state: Store<ComposerState>): void {
  const isMine = sessionGuard()
  drafts.set(roomId, state)
  state.subscribe(() => {
    const { text, editing } = state.get()
    const own = editing?.draft ?? text
    if (isMine()) keepText(keyOf(roomId), containsSecret(own) ? null : own)
  })
}

/** Of a chat that was deleted, or is over. */
export function forgetDraft(roomId: Id): void {
  drafts.get(roomId)?.reset()
  keepText(keyOf(roomId), null) // an earlier run of the app may have left it there
}

/** What the user is writing: it must survive whatever happens around it. */
export function createComposer(session: RoomSession, draft: string) {
  const { roomId } = session
  const known = drafts.get(roomId)
  const { text: own, editing: changed } = known?.get() ?? {}
  const isBusy = changed || (own && own !== draft)
  // what a link brings must not replace the user's own text
  const state =
    known && !(draft && isBusy)
      ? known
      : createStore<ComposerState>({ text: '', direction: null, editing: null })
  /** Changes that were refused while another message was being changed: they come back one after another. */
  const refused: { row: ChatRow; body: string }[] = []

  function write(text: string, editing = state.get().editing): void {
    const direction = text.trim() ? composerDirection(text, state.get().direction) : null
    state.set({ text, direction, editing })
  }
  if (draft) write(draft)
  if (!known) void readDraft()

  /** An earlier run of the app may have left the user's own text there. */
  async function readDraft(): Promise<void> {
    const isMine = sessionGuard()
    if (!draft) keepDraft(roomId, state)
    const stored = await keptText(keyOf(roomId))
    if (!isMine()) return
    if (!draft) {
      if (stored) write([stored, state.get().text].filter(Boolean).join('\n')) // somebody may have begun anew
    } else if ((!stored || stored === draft) && !drafts.has(roomId)) {
      keepDraft(roomId, state)
    }
  }

  const { editing } = state.get()
  if (editing && !canEditMessage(editing.row, session.userId)) write(editing.draft, null)

  function edit(row: ChatRow, text = row.body ?? ''): void {
    const { text: written, editing } = state.get()
    write(text, { row, draft: editing ? editing.draft : written })
  }
  function stopEditing(): void {
    write(state.get().editing?.draft ?? '', null)
    const next = refused.shift()
    if (next) edit(next.row, next.body)
  }

  async function saveEdit(row: ChatRow, body: string): Promise<void> {
    session.setError(null)
    try {
      session.changeRow(row.id, await messageApi.edit(row.id, body))
    } catch (error) {
      session.setError(errorMessage(t, error))
      if (state.get().editing) refused.push({ row, body })
      else edit(row, body)
    }
  }

  return {
    get: state.get,
    use: state.use,
    write,
    edit,
    stopEditing,

    append(emoji: string): void {
      const { text } = state.get()
      if (text.length + emoji.length <= MESSAGE_MAX_LENGTH) write(text + emoji)
    },

    submit(): void {
      const { text, direction, editing } = state.get()
      const body = withDirectionMark(text.trim(), direction ?? composerDirection('', null))
      if (!body || containsSecret(body)) return
      if (text.trim().length > MESSAGE_MAX_LENGTH) return void showError(t('errors.field_too_long'))
      if (!editing) {
        write('')
        session.sendText(body)
        return
      }
      stopEditing()
      if (body !== editing.row.body) void saveEdit(editing.row, body)
    },
  }
}

export type Composer = ReturnType<typeof createComposer>
