import { loadAudio } from '../../platform/audio'
import { loadAudioCompress } from '../../platform/ownModules'
import { loadSpeech } from '../../platform/speech'

/** A recording that is ready to be sent. */
export interface VoiceClip {
  uri: string
  durationMs: number
  transcript: string
  mimeType: 'audio/mp4'
  /** A file of the app's own, which whoever holds it deletes. */
  temp: true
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
