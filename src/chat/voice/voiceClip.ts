import { loadAudio } from '../../platform/audio'
import { loadAudioCompress } from '../../platform/ownModules'
import { loadSpeech } from '../../platform/speech'
import { chatApi } from '../../services/api'
import { discardTemp } from '../media/pickedMedia'
import type { RoomSession } from '../session/roomSession'

/** A recording that is ready to be sent. */
export interface VoiceClip {
  uri: string
  durationMs: number
  transcript: string
  mimeType: 'audio/mp4'
}

/** Whether this phone can record, understand and compress a voice message. */
export function canRecordVoice(): boolean {
  try {
    const speech = loadSpeech()
    return Boolean(loadAudio() && loadAudioCompress() && speech?.canRecord() && speech.isAvailable())
  } catch {
    return false
  }
}

export function sendVoiceMessage(session: RoomSession, clip: VoiceClip): void {
  session.setError(null) // that the last one was too short
  session.send({
    body: '🎤',
    voice: { duration_ms: Math.round(clip.durationMs) },
    localUri: clip.uri,
    upload: {
      keepsFile: true,
      discard: () => discardTemp({ uri: clip.uri, temp: true }),
      post: async id => ({ ok: true, ...(await chatApi.sendVoice(session.roomId, clip, id)) }),
    },
  })
}
