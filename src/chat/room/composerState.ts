import { t } from '../../i18n/i18n'
import { messageApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import { containsSecret } from '../../services/redact'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { showError } from '../../ui/popups'
import { type Draft, draftIn, keepDraft, keptDraft } from '../session/drafts'
import { canEditMessage } from '../session/messageRules'
import type { RoomSession } from '../session/roomSession'
import type { ChatRow } from '../session/rows'
import { composerDirection, MESSAGE_MAX_LENGTH, withDirectionMark } from './composerText'

/** What the user is writing: it must survive whatever happens around it. */
export function createComposer(session: RoomSession, draft: string) {
  const { roomId } = session
  const known = draftIn(roomId)
  const { text: own, editing: changed } = known?.get() ?? {}
  const isBusy = changed || (own && own !== draft)
  // what a link brings must not replace the user's own text
  const state =
    known && !(draft && isBusy) ? known : createStore<Draft>({ text: '', direction: null, editing: null })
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
    const stored = await keptDraft(roomId)
    if (!isMine()) return
    if (!draft) {
      if (stored) write([stored, state.get().text].filter(Boolean).join('\n')) // somebody may have begun anew
    } else if ((!stored || stored === draft) && !draftIn(roomId)) {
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
        session.send(body)
        return
      }
      stopEditing()
      const { row } = editing
      if (text.trim() !== row.body && body !== row.body) void saveEdit(row, body) // the mark may have come out otherwise
    },
  }
}

export type Composer = ReturnType<typeof createComposer>
