import type { RoomSession } from '../room/roomSession'

/** A recording that is ready to be sent. */
export interface VoiceClip {
  uri: string
  durationMs: number
  transcript: string
  mimeType: 'audio/mp4'
}

/** Whether this phone can record, understand and compress a voice message. */
export function canRecordVoice(): boolean {
  return false
}

export function sendVoiceMessage(_session: RoomSession, _clip: VoiceClip): void {}
