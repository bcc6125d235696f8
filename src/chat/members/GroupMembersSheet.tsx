import type { ReportSource } from '../../account/safety/reportBlock'
import type { ChatMember } from '../../services/records/chat'
import type { Id } from '../../services/records/common'

export interface GroupMembersSheetProps {
  visible: boolean
  onClose(): void
  /** The user included, in the order of the room. */
  members: readonly ChatMember[]
  myUserId: Id
  /** Only for the organizer. */
  onRemove?(member: ChatMember): Promise<void>
  onBlocked?(member: ChatMember): void
  onOpenChat?(member: ChatMember): Promise<void>
  roomId: Id
  reportSource?: ReportSource
}

export function GroupMembersSheet(_: GroupMembersSheetProps) {
  return null
}
