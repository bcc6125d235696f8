import type { Crop, Size } from '../../platform/images'

/** In pixels: the longer side of photos and covers. */
export const CHAT_IMAGE_UPLOAD_SIDE = 1024
export const CHAT_IMAGE_UPLOAD_QUALITY = 0.8
/** Texts of `chat` name it, too. */
export const CHAT_VIDEO_MAX_MS = 30_000
/** Phones and servers each measure a video for themselves. */
export const LENGTH_SLACK_MS = 500
/** `chat.media.errors.file_too_large` names it, too, beside the server's limit for photos. */
export const CHAT_VIDEO_MAX_BYTES = 50 * 1024 * 1024
/** In points: the longer side of what stands in a message. */
export const BUBBLE_MEDIA_SIDE = 220
export const COVER_ASPECT = 16 / 9
const AVATAR_SOURCE_PX = 512
/** In pixels: the shorter side of videos that were cut. */
export const TRIM_SHORT_SIDE = 540

const ASPECT_SLACK = 0.01

/** Why a photo or video is not taken, here or by the server. Each has its text. */
export const MEDIA_ERRORS = [
  'unsupported_type',
  'too_long',
  'too_long_update',
  'too_large_dimensions',
  'animated',
  'corrupt',
  'policy_violation',
  'file_too_large',
  'media_unavailable',
  'denied',
  'camera_denied',
  'trim_failed',
] as const
export type MediaError = (typeof MEDIA_ERRORS)[number]

/** Null: it is small enough. */
export function fitInside({ width, height }: Size, max = CHAT_IMAGE_UPLOAD_SIDE): Size | null {
  const longer = Math.max(width, height)
  if (!(width > 0 && height > 0) || longer <= max) return null
  const fitted = (side: number) => Math.max(1, Math.round((side * max) / longer))
  return { width: fitted(width), height: fitted(height) }
}

/** The middle of a picture; null when it has the shape already. */
export function centerCrop({ width, height }: Size, aspect: number): Crop | null {
  if (!(width > 0 && height > 0 && aspect > 0)) return null
  const ratio = width / height
  if (Math.abs(ratio - aspect) < ASPECT_SLACK) return null
  const cut =
    ratio > aspect
      ? { width: Math.round(height * aspect), height }
      : { width, height: Math.round(width / aspect) }
  return {
    originX: Math.floor((width - cut.width) / 2),
    originY: Math.floor((height - cut.height) / 2),
    ...cut,
  }
}

/** Long and narrow ones are cut, so that they can still be pressed. */
export function bubbleBox({ width, height }: Size, side = BUBBLE_MEDIA_SIDE): Size {
  if (!(width > 0 && height > 0)) return { width: side, height: side }
  const ratio = Math.min(2, Math.max(0.5, width / height))
  return ratio >= 1
    ? { width: side, height: Math.round(side / ratio) }
    : { width: Math.round(side * ratio), height: side }
}

/** How large a profile photo is shown: no larger than it is kept, and with room around it. */
export function lightboxSize({ width, height }: Size): number {
  return Math.min(AVATAR_SOURCE_PX, Math.max(120, Math.floor(Math.min(width, height) - 48)))
}

export type VideoRoute = 'send' | 'trim' | 'too_long_update' | 'file_too_large'

/** What is not known counts as short and small: the server looks at the file itself. */
export function videoRoute(durationMs: number | null, bytes: number | null, hasTrimmer: boolean): VideoRoute {
  const isLong = (durationMs ?? 0) > CHAT_VIDEO_MAX_MS + LENGTH_SLACK_MS
  const isLarge = (bytes ?? 0) > CHAT_VIDEO_MAX_BYTES
  if (!isLong && !isLarge) return 'send'
  if (hasTrimmer) return 'trim' // which also makes large ones smaller
  return isLong ? 'too_long_update' : 'file_too_large'
}

/** The reason for which the server has refused a file; null when it was something else. */
export function mediaErrorOf(code: string, details: unknown, status: number): MediaError | null {
  if (status === 413 || code === 'entity_too_large') return 'file_too_large'
  const reason = code === 'media_rejected' && typeof details === 'string' ? details : code
  return MEDIA_ERRORS.find(one => one === reason) ?? null
}

const clock = (seconds: number) => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

/** A moment in a video. */
export function timeLabel(ms: number): string {
  return clock(Math.max(0, Math.floor(ms / 1000)))
}

/** How long a video is: never 0:00. */
export function clipLength(ms: number | null | undefined): string {
  return clock(Math.max(1, Math.round((ms ?? 0) / 1000)))
}

/** By the ending of a file's name or address. */
export function mimeOf(name: string, isVideo: boolean): string {
  const ending = /\.([a-z\d]+)(?:\?.*)?$/i.exec(name)?.[1]?.toLowerCase()
  if (isVideo) {
    return ending === 'mov' ? 'video/quicktime' : ending === 'webm' ? 'video/webm' : 'video/mp4'
  }
  if (ending === 'png' || ending === 'webp') return `image/${ending}`
  return ending === 'heic' || ending === 'heif' ? 'image/heic' : 'image/jpeg'
}
