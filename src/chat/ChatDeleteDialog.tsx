import type { DeleteScope } from '../services/api'
import type { Id } from '../services/records/common'

export interface ChatDeleteDialogProps {
  /** Null: nothing is shown. */
  roomId: Id | null
  canDeleteForEveryone: boolean
  onClose(): void
  onDeleted(scope: DeleteScope): void
}

export function ChatDeleteDialog(_: ChatDeleteDialogProps) {
  return null
}
