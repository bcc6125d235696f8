import { loadFileSystem } from '../../platform/files'
import { type Crop, type Size, toJpeg } from '../../platform/images'
import { type Picked, type PickOptions, pick, requestPickPermission } from '../../platform/mediaPicker'
import { loadVideoTrim, type VideoTrim } from '../../platform/ownModules'
import { loadVideo } from '../../platform/video'
import {
  CHAT_IMAGE_UPLOAD_QUALITY,
  CHAT_VIDEO_MAX_BYTES,
  CHAT_VIDEO_MAX_MS,
  COVER_ASPECT,
  centerCrop,
  fitInside,
  type MediaError,
  TRIM_SHORT_SIDE,
  videoRoute,
} from './mediaRules'

/** As the gallery, the camera or a picker of the system hands it over. */
export interface PickedAsset extends Picked {
  /** A copy of the app's own, which goes as soon as nobody needs it. Never set for what lies in the user's gallery. */
  temp?: boolean
}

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
  /** A file of the app's own, which whoever holds it deletes. */
  temp?: boolean
}

export interface VideoToTrim extends Size {
  uri: string
  /** 0: not known yet. */
  durationMs: number
  temp?: boolean
}

export type MediaPickResult =
  | { status: 'picked'; media: PickedMedia }
  | { status: 'trim'; video: VideoToTrim }
  | { status: 'refused'; reason: MediaError }
  | { status: 'cancelled' }

/** Cutting needs a player too, to show what is cut. */
export function videoTrimmer(): VideoTrim | null {
  return loadVideo() && loadVideoTrim()
}

export function discardTemp({ uri, temp }: { uri: string; temp?: boolean }): void {
  if (!temp) return
  try {
    loadFileSystem()?.remove(uri)
  } catch {} // the system empties the cache when it needs the room
}

export function localFileSize(uri: string): number | null {
  try {
    return loadFileSystem()?.size(uri) ?? null
  } catch {
    return null
  }
}

export async function chatMediaFrom(asset: PickedAsset): Promise<MediaPickResult> {
  if (asset.kind === 'image') {
    return {
      status: 'picked',
      media: await toUpload(asset, 'photo.jpg', size => ({ resize: fitInside(size) })),
    }
  }
  const { uri, width, height, durationMs, fileSize, temp } = asset
  const route = videoRoute(durationMs, fileSize, videoTrimmer() !== null)
  if (route === 'trim') {
    return { status: 'trim', video: { uri, durationMs: durationMs ?? 0, width, height, temp } }
  }
  if (route !== 'send') {
    discardTemp(asset)
    return { status: 'refused', reason: route }
  }
  const fileName = asset.fileName || 'clip.mp4'
  const mimeType = asset.mimeType || 'video/mp4'
  return {
    status: 'picked',
    media: { kind: 'video', uri, fileName, mimeType, width, height, durationMs, temp },
  }
}

export async function coverFrom(asset: PickedAsset): Promise<MediaPickResult> {
  if (asset.kind !== 'image') {
    discardTemp(asset)
    return { status: 'refused', reason: 'unsupported_type' }
  }
  const media = await toUpload(asset, 'cover.jpg', size => {
    const crop = centerCrop(size, COVER_ASPECT)
    return { crop, resize: fitInside(crop ?? size) }
  })
  return { status: 'picked', media }
}

type Steps = (size: Size) => { crop?: Crop | null; resize?: Size | null }

async function toUpload(asset: PickedAsset, fileName: string, steps: Steps): Promise<PickedMedia> {
  let saved = await toJpeg(asset.uri, steps(asset), CHAT_IMAGE_UPLOAD_QUALITY).finally(() =>
    discardTemp(asset),
  )
  if (!(asset.width > 0 && asset.height > 0)) {
    // a gallery doesn't know the size of every picture
    const whole = { uri: saved.uri, temp: true }
    saved = await toJpeg(whole.uri, steps(saved), CHAT_IMAGE_UPLOAD_QUALITY).finally(() => discardTemp(whole))
  }
  const { uri, width, height } = saved
  const about = { fileName, mimeType: 'image/jpeg', durationMs: null, compact: true, temp: true }
  return { kind: 'image', uri, width, height, ...about }
}

type Source = PickOptions['source']

/** The camera takes photos here; the library has videos too. */
export const pickChatMedia = (source: Source) =>
  pickWith({ source, videos: source === 'library', facing: 'front' }, chatMediaFrom)

export const pickCoverPhoto = (source: Source) =>
  pickWith({ source, crop: [16, 9], facing: 'back' }, coverFrom)

async function pickWith(
  options: PickOptions,
  convert: (asset: PickedAsset) => Promise<MediaPickResult>,
): Promise<MediaPickResult> {
  const { granted } = await requestPickPermission(options.source)
  if (!granted) return { status: 'refused', reason: options.source === 'camera' ? 'camera_denied' : 'denied' }
  const asset = await pick(options)
  return asset ? convert({ ...asset, temp: true }) : { status: 'cancelled' }
}

/** Videos are made smaller just before they go out. Where that is not possible, they go as they are. */
export async function prepareForUpload(media: PickedMedia): Promise<PickedMedia> {
  const trimmer = media.kind === 'video' && !media.compact && media.durationMs ? videoTrimmer() : null
  if (!trimmer || !media.durationMs) return media
  try {
    const end = Math.min(media.durationMs, CHAT_VIDEO_MAX_MS)
    const clip = await trimmer.trim(media.uri, 0, end, TRIM_SHORT_SIDE)
    if (clip.sizeBytes > 0 && clip.sizeBytes <= CHAT_VIDEO_MAX_BYTES) {
      discardTemp(media)
      return trimmed(clip)
    }
    discardTemp({ uri: clip.uri, temp: true })
  } catch {} // as good as no trimmer
  return media
}

export function trimmed({
  uri,
  width,
  height,
  durationMs,
}: Awaited<ReturnType<VideoTrim['trim']>>): PickedMedia {
  const about = { fileName: 'clip.mp4', mimeType: 'video/mp4', compact: true, temp: true }
  return { kind: 'video', uri, width, height, durationMs, ...about }
}
