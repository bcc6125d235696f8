/** A photo or video that is ready to be uploaded. */
export interface PickedMedia {
  kind: 'image' | 'video'
  uri: string
  fileName: string
  mimeType: string
  width: number
  height: number
  durationMs: number | null
  /** It already has the form in which it is uploaded. */
  compact?: boolean
  /** The app has written the file itself, and deletes it. */
  temp?: boolean
}

export type MediaPickResult =
  | { status: 'picked'; media: PickedMedia }
  | { status: 'trim'; video: { uri: string; durationMs: number; width: number; height: number } }
  | { status: 'refused'; reason: string }
  | { status: 'cancelled' }

export interface MediaCaptureSheetProps {
  visible: boolean
  /** `cover`: one photo in the shape of a cover. */
  mode: 'chat' | 'cover'
  onClose(): void
  onResult(result: MediaPickResult): void
}

export function MediaCaptureSheet(_: MediaCaptureSheetProps) {
  return null
}
