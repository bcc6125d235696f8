import type { Person } from '../../services/records/common'

export interface AvatarLightboxProps {
  /** Null: nothing is shown. */
  person: Person | null
  onClose(): void
}

export function AvatarLightbox(_: AvatarLightboxProps) {
  return null
}
