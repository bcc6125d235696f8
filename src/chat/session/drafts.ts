import { keepText, keptText } from '../../services/keptTexts'
import type { Id } from '../../services/records/common'
import { containsSecret } from '../../services/redact'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import type { Store } from '../../services/store'
import type { Direction } from '../../ui/textDirection'
import type { ChatRow } from './rows'

export interface Draft {
  text: string
  /** Null while nothing is written: the next text begins as the language does. */
  direction: Direction | null
  /** The message that is being changed, as it was; and what was being written before. */
  editing: { row: ChatRow; draft: string } | null
}

/** What is being written in each room; it waits there for the user to come back, also after the app has ended. */
const drafts = new Map<Id, Store<Draft>>()
onSignOut(() => drafts.clear())

const keyOf = (roomId: Id) => `mevra.chatDraft:${roomId}`

export const draftIn = (roomId: Id) => drafts.get(roomId)

/** What an earlier run of the app has left there. */
export const keptDraft = (roomId: Id) => keptText(keyOf(roomId))

/** From now on this is what the user is writing there. */
export function keepDraft(roomId: Id, state: Store<Draft>): void {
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
