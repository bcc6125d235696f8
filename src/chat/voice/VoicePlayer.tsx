import type { Id } from '../../services/records/common'

export interface VoicePlayerProps {
  roomId: Id
  messageId: Id
  durationMs: number
  localUri?: string
  /** On a bubble of the user's own colour. */
  mine: boolean
  onError(text: string): void
}

export function VoicePlayer(_: VoicePlayerProps) {
  return null
}
