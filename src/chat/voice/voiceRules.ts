/** Two texts name it, too: `media_rejected` of the chat's errors and `voice.limitReached`. */
export const VOICE_MAX_MS = 30_000
/** What is shorter was a slip. */
export const VOICE_MIN_MS = 700
const TRANSCRIPT_MAX = 1000

/** Minutes and seconds: 0:07. */
export function formatVoiceDuration(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1000))
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/** From 0 to 1. */
export function playFraction(positionMs: number, durationMs: number): number {
  return durationMs > 0 ? Math.min(1, Math.max(0, positionMs / durationMs)) : 0
}

/** What was understood for good, and what was still being listened to. */
export function joinTranscript(segments: readonly string[], interim: string): string {
  const words = [...segments, interim].map(segment => segment.trim()).filter(Boolean)
  return words.join(' ').slice(0, TRANSCRIPT_MAX)
}
