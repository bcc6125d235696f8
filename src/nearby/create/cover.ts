import type { MediaPickResult, PickedMedia } from '../../chat/media/MediaCaptureSheet'
import { loadFileSystem } from '../../platform/files'
import { type Crop, type Size, toJpeg } from '../../platform/images'
import { type Picked, pick, requestPickPermission } from '../../platform/mediaPicker'

const SHAPE: [number, number] = [16, 9]
const ASPECT = SHAPE[0] / SHAPE[1]
/** Close enough. */
const ASPECT_SLACK = 0.01
const MAX_SIDE = 1024
const JPEG_QUALITY = 0.8

/** The middle of a picture; null when it has the shape already. */
export function coverCrop({ width, height }: Size): Crop | null {
  const ratio = width / height
  if (!(width > 0 && height > 0) || Math.abs(ratio - ASPECT) < ASPECT_SLACK) return null
  const cut =
    ratio > ASPECT
      ? { width: Math.round(height * ASPECT), height }
      : { width, height: Math.round(width / ASPECT) }
  return {
    originX: Math.floor((width - cut.width) / 2),
    originY: Math.floor((height - cut.height) / 2),
    ...cut,
  }
}

/** Null when it is small enough. */
export function coverSize({ width, height }: Size): Size | null {
  const longer = Math.max(width, height)
  if (longer <= MAX_SIDE) return null
  const fitted = (side: number) => Math.max(1, Math.round((side * MAX_SIDE) / longer))
  return { width: fitted(width), height: fitted(height) }
}

export async function coverFrom(asset: Picked): Promise<MediaPickResult> {
  if (asset.kind !== 'image') return { status: 'refused', reason: 'unsupported_type' }
  const crop = coverCrop(asset)
  const saved = await toJpeg(asset.uri, { crop, resize: coverSize(crop ?? asset) }, JPEG_QUALITY)
  return {
    status: 'picked',
    media: {
      kind: 'image',
      ...saved,
      fileName: 'cover.jpg',
      mimeType: 'image/jpeg',
      durationMs: null,
      compact: true,
      temp: true,
    },
  }
}

export async function pickCoverPhoto(source: 'library' | 'camera'): Promise<MediaPickResult> {
  const { granted } = await requestPickPermission(source)
  if (!granted) return { status: 'refused', reason: source === 'camera' ? 'camera_denied' : 'denied' }
  let asset: Picked | null = null
  try {
    asset = await pick({ source, crop: SHAPE, facing: 'back' })
    return asset ? await coverFrom(asset) : { status: 'cancelled' }
  } catch {
    return { status: 'refused', reason: 'corrupt' }
  } finally {
    if (asset) remove(asset.uri) // the picker's copy, in full size
  }
}

/** Its file, once nobody needs it any more. */
export function discardCover({ uri, temp }: PickedMedia): void {
  if (temp) remove(uri)
}

function remove(uri: string): void {
  try {
    loadFileSystem()?.remove(uri)
  } catch {} // the system empties the cache when it needs the room
}
