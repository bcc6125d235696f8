export interface GroupBumpModalProps {
  onClose(): void
}

/** Phones that are bumped together connect their owners. */
export function GroupBumpModal(_: GroupBumpModalProps) {
  return null
}
