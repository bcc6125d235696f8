import type { VoiceClip } from './voiceClip'

export interface VoiceRecorderProps {
  onSend(clip: VoiceClip): void
  onClose(): void
  /** Why nothing was sent. */
  onNotice(text: string): void
}

/** Records from the moment it is shown, in place of the composer. */
export function VoiceRecorder(_: VoiceRecorderProps) {
  return null
}
